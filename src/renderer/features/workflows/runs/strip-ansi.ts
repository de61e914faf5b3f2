const CONTROL_SEQUENCES = /\x1b\[[\d;?]*[ -/]*[@-~]|\x1b\][^\x07\x1b]*(?:\x07|\x1b\\)/g

/** Takes colours, cursor moves and window titles out of what a program has printed. */
export function stripAnsi(text: string): string {
  return text.replace(CONTROL_SEQUENCES, '')
}
