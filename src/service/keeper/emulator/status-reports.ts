import type { Emulator } from './emulator'

const PROGRAM_STATUS = 7501

export interface StatusReport {
  /** The matter that it is about; empty for the program as a whole. */
  id: string
  state: string
  /** The program that speaks, if it says so. */
  app: string
}

/** The Program Status Protocol. Some programs report only after the terminal has answered their query. */
export function hearStatusReports(
  emulator: Emulator,
  answer: (text: string) => void,
  reported: (report: StatusReport) => void,
): void {
  emulator.onOperatingSystemCommand(PROGRAM_STATUS, text => {
    if (text === '?') {
      answer(`\x1b]${PROGRAM_STATUS};?\x1b\\`)
      return true
    }
    const field = (name: string) => new RegExp(`(?:^|:)${name}=([^:]{0,128})`).exec(text)?.[1] ?? ''
    if (field('state')) reported({ id: field('id'), state: field('state'), app: field('app') })
    return true
  })
}
