/*
 * Gives a test a function that asks the service as a given pane would, with the key that the
 * pane's own shell has written to a file.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { vi } from 'vitest'
import type { openPane } from '../../agents/testing/replayed-agent'
import { askService } from '../ask-service'
import { readCommand } from '../command-line'

/** Asks as a program in a terminal does, in the words of the command line. */
export async function callerIn(home: string, pane: Awaited<ReturnType<typeof openPane>>) {
  const path = join(home, `key-of-${pane.paneId}`)
  await pane.type(`printf %s $QUILFEN_PANE_KEY > ${path}\n`)
  // The shell creates the file before printf fills it, so an empty one is tried again like a
  // missing one.
  const key = await vi.waitFor(() => readFileSync(path, 'utf8') || Promise.reject(new Error('No key yet')))
  return (...words: string[]) => {
    vi.stubEnv('QUILFEN_PANE_ID', pane.paneId)
    vi.stubEnv('QUILFEN_PANE_KEY', key)
    return askService(readCommand(words) as Exclude<ReturnType<typeof readCommand>, 'help'>)
  }
}
