/** A place in a film or song, such as "1:05" or "1:01:01". */
export function formatMediaTime(seconds: number): string {
  const whole = seconds > 0 && Number.isFinite(seconds) ? Math.floor(seconds) : 0
  const fields = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60]
  const shown = fields[0] === 0 ? fields.slice(1) : fields
  return shown.map((field, index) => (index === 0 ? field : String(field).padStart(2, '0'))).join(':')
}
