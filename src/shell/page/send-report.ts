declare global {
  /** In a site it comes a moment after the document has begun. */
  var reportToShell: ((report: string) => void) | undefined
  /** Begins what the shell believes. The shell puts it in front of the script. */
  var reportWord: string
}

export function sendReport(report: unknown): void {
  globalThis.reportToShell?.(globalThis.reportWord + JSON.stringify(report))
}
