import { randomBytes } from 'node:crypto'

/** Only our own scripts know it. Should a document ever get hold of their way to the shell, it is not heard. */
const REPORT_WORD = randomBytes(16).toString('hex')

export const reportWordAssignment = `globalThis.reportWord = '${REPORT_WORD}';`

/** What a script of ours has reported; nothing when it comes from anybody else. */
export function readReport<Report>(payload: string): Report | undefined {
  return payload.startsWith(REPORT_WORD)
    ? (JSON.parse(payload.slice(REPORT_WORD.length)) as Report)
    : undefined
}
