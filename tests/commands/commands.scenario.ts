/*
 * Works the app through its keyboard commands, from making a workspace out of a git repository to
 * closing tabs. One app and one window serve both tests, and the second closes a tab that the
 * first has opened, so they must run in this order. At the end the page must have reported no
 * errors.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type DrivenApp, startApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await startApp()
  window = await app.mainWindow()
  await window.waitFor('dialog')
  await window.press('Enter')
  await window.click('button', 'Update service')
  await window.waitFor('.connection-dot.connected')
})
afterAll(async () => {
  expect(app.pageErrors).toEqual([])
  await app.stop()
})

/**
 * The selector is placed between single quotes in page code, so it must not contain one itself.
 */
const count = (selector: string) => window.evaluate<number>(`document.querySelectorAll('${selector}').length`)

test('a workspace is made and a terminal opened in its second worktree by keyboard alone', async () => {
  const repository = join(app.home, 'shop')
  mkdirSync(repository)
  // The identity is passed with each command, so commits do not depend on the machine's git
  // settings. A failing command throws and ends the test.
  const git = (...words: string[]) =>
    execFileSync('git', ['-c', 'user.name=a', '-c', 'user.email=a@b', ...words], { cwd: repository })
  git('init', '--initial-branch=main')
  // The new branch of the worktree below needs a commit to start from.
  git('commit', '--allow-empty', '--message=start')
  git('worktree', 'add', '../payments', '-b', 'retry')

  const size = await window.evaluate('[outerWidth, outerHeight]')
  await window.press('Meta+KeyN')
  await window.type('Shop\n')
  await window.waitFor('.folder-browser-list .row', 'shop')
  await window.type('shop\n')
  await window.waitFor('.workspace-folder-choice dd', repository)
  await window.press('Meta+Enter')
  await window.waitFor('.workspace-row.is-active', 'Shop')
  await window.waitForGone('dialog')
  expect(await window.evaluate('[outerWidth, outerHeight]')).toEqual(size)

  await expect
    .poll(async () => {
      // The shortcut is pressed again at each attempt, until the picker lists both worktrees.
      await window.press('Meta+KeyY')
      return count('.quick-picker-list > .row')
    })
    .toBe(2)
  await window.press('Control+Digit3')
  await window.press('ArrowUp')
  await window.waitFor('.quick-picker-list .is-active', 'retry')
  // The row shows the branch, retry, yet is found by its folder, payments, whatever the case of
  // the letters.
  await window.type('PAYM')
  expect(await count('.quick-picker-list > .row')).toBe(1)
  await window.press('Enter')
  await window.waitFor('.view-tab.is-active', 'payments')
})

test('closing keys stop at an open dialog', async () => {
  const tabs = await count('.view-tab')
  await window.press('Meta+Shift+Slash')
  await window.waitFor('.keybinding-help')
  for (const stroke of ['Meta+KeyW', 'Control+KeyW', 'Meta+Shift+KeyW', 'Meta+Shift+KeyX'])
    await window.press(stroke)
  await window.press('Escape')
  await window.waitForGone('dialog')
  expect(await count('.view-tab')).toBe(tabs)
  // The same stroke now closes one tab, which shows that it was the dialog that held it back
  // before.
  await window.press('Meta+KeyW')
  await expect.poll(() => count('.view-tab')).toBe(tabs - 1)
})
