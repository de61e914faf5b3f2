const REPORTS = /\x1b\[(?:[IO]|M.{3}|<[\d;]*[Mm])/gs

/** Without what the terminal reports of focus and mouse. */
export function typedKeys(input: Uint8Array): string {
  return Buffer.from(input).toString().replace(REPORTS, '')
}
