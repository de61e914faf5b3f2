import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type DrivenApp, startApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { cellAt, terminalWindow } from './terminal-window'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await startApp()
  window = await terminalWindow(app)
  // More columns than the old mouse reports could name.
  await window.evaluate(`(async () => {
    const preferences = await quilfen.getAppPreferences()
    await quilfen.setAppPreferences({ ...preferences, terminalFontSize: 10, leftSidebarOpen: false })
  })()`)
  await window.waitUntil(
    'quilfen.getSnapshot().then(({ temporaryTabs }) => temporaryTabs[0].panes[0].columns > 200)',
  )
})
afterAll(() => app.stopAndCheck())

test.each([
  ['\\033[?1000;1006h', '\x1b[<0;200;6M\x1b[<0;200;6m'],
  ['\\033[?1006l', '\x1b[M \xe8&\x1b[M#\xe8&'],
])('a program that has asked with %s learns of a click as %j', async (modes, report) => {
  const path = join(app.home, 'report')
  await window.type(
    `clear; stty raw -echo; printf '${modes}'; dd bs=1 count=${report.length} of=report 2> /dev/null; stty sane\n`,
  )
  await expect.poll(() => existsSync(path)).toBe(true)
  const cell = await cellAt(window, 199, 5)
  await window.pointer('mousePressed', cell)
  await window.pointer('mouseReleased', cell)
  await expect.poll(() => readFileSync(path, 'latin1')).toBe(report)
})
