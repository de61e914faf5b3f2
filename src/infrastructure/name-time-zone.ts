/**
 * Some systems name the file of their time zone, as in `TZ=:/etc/localtime`. Node.js and Chromium know zones only by name,
 * and would count without summer time.
 */
export function nameTimeZone(): void {
  const { TZ } = process.env
  const zone = TZ?.replace(/^:?\/(etc\/localtime$|.*\/zoneinfo\/)/, '')
  if (zone) process.env.TZ = zone
  // Without any they look for the system's own. An empty one means UTC.
  else if (TZ) delete process.env.TZ
}
