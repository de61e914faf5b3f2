import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterAll } from 'vitest'
import type { AppOptions, DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let folder: string | undefined

afterAll(() => {
  if (folder) rmSync(folder, { recursive: true })
})

/** Starts the small application beside this file, which shows what the desktop shell does. */
export function launchTestApp(options: AppOptions = {}): Promise<DrivenApp> {
  folder ??= buildTestApp()
  return launchApp({ ...options, program: join(folder, 'core/core.js') })
}

/** Calls a command of the test application's core from one of its pages. */
export function call<Value = unknown>(
  window: DrivenWindow,
  command: string,
  ...args: unknown[]
): Promise<Value> {
  const words = ['shell', command, ...args].map(arg => JSON.stringify(arg))
  return window.evaluate(`pageShell.ask(${words.join()})`)
}

function buildTestApp(): string {
  const target = mkdtempSync(join(tmpdir(), 'quillfen-shell-test-'))
  execFileSync(process.execPath, [fileURLToPath(new URL('app/build.mjs', import.meta.url)), target])
  return target
}
