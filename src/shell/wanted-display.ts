import { existsSync } from 'node:fs'

const OPTION = '--display='

/**
 * The word that tells an earlier process where this one would show its windows. There is none where the name proves nothing:
 * SSH gives the same display a new one each time, and terminals, most of all our own, outlive the session that named theirs.
 */
export function wantedDisplay(): string[] {
  const number = displayNumber()
  const isCertain = !process.env.QUILFEN_PANE_ID && existsSync(`/tmp/.X11-unix/X${number}`)
  return isCertain ? [`${OPTION}${number}`] : []
}

/** Whether a later start wants its window where this process can show none. */
export function wantsOtherDisplay(words: string[]): boolean {
  const number = displayNumber()
  const wanted = words.findLast(word => word.startsWith(OPTION))
  return number !== undefined && wanted !== undefined && wanted !== `${OPTION}${number}`
}

/** The screens of one X server, such as ":0.1", are one display to Chromium. */
function displayNumber(): string | undefined {
  return /^:(\d+)/.exec(process.env.DISPLAY ?? '')?.[1]
}
