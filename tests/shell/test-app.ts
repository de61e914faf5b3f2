import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { afterAll } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp, type ScenarioOptions } from '../launch-app'

let folder: string | undefined

afterAll(() => {
  if (folder) rmSync(folder, { recursive: true })
})

/** Starts the small application beside this file, which shows what the desktop shell does. */
export function launchTestApp(options: ScenarioOptions = {}): Promise<DrivenApp> {
  folder ??= buildTestApp()
  return launchApp({ ...options, program: join(folder, 'core/core.js') })
}

/** Calls a command of the test application's core from one of its pages. What that has written before is read by then. */
export async function call<Value = unknown>(
  window: DrivenWindow,
  command: string,
  ...args: unknown[]
): Promise<Value> {
  const words = ['shell', command, ...args].map(arg => JSON.stringify(arg))
  const answer = await window.evaluate<Value>(`pageShell.ask(${words.join()})`)
  // Node.js reads all that has come before the second turn.
  await setImmediate()
  await setImmediate()
  return answer
}

function buildTestApp(): string {
  const target = mkdtempSync(join(tmpdir(), 'quillfen-shell-test-'))
  execFileSync(process.execPath, [fileURLToPath(new URL('app/build.mjs', import.meta.url)), target])
  return target
}
