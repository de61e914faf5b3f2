import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { isProcessRunning } from '../keeper/programs/foreground-process'
import { installProgram } from '../testing/install-program'
import { askLoginShell } from './ask-login-shell'

test('a profile that hangs ends with everything that it waits for', async () => {
  const home = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(home, { recursive: true }))
  installProgram(home, 'shell', `#!/bin/sh\nsh -c 'echo $$ > ${home}/waiting; exec sleep 60'\n`)
  // `setImmediate` stays real, since the loop below waits by it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const answer = expect(askLoginShell(join(home, 'tools/shell'), home)).rejects.toThrow('took too long')
  const waiting = join(home, 'waiting')
  // The redirection creates the file before `echo` fills it, so an empty one does not count yet.
  while (!existsSync(waiting) || readFileSync(waiting, 'utf8') === '') await new Promise(setImmediate)

  vi.runAllTimers()
  await answer
  vi.useRealTimers()
  await expect.poll(() => isProcessRunning(Number(readFileSync(waiting, 'utf8')))).toBe(false)
})
