/*
 * Drives the whole app by keyboard and pointer, with real shells and a real Git repository, and
 * looks at the window and at the files that the shells leave behind. The tests share one app and
 * build on each other, so their order matters: the first makes the workspace that the rest work
 * in, and later ones start from the tabs and panes that the one before has left. Some wrap members
 * of quilfen in the page to count requests or to change answers, and those wrappers stay for the
 * tests that follow.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp()
  window = await connectedWindow(app)
})

/**
 * The selector is placed between single quotes in the script, so it must not contain one itself.
 */
const count = (selector: string) => window.evaluate<number>(`document.querySelectorAll('${selector}').length`)

/**
 * Leaves the branch main in `shop` and the branch retry in `payments` beside it, both in the app's
 * home folder. The empty commit gives the second branch something to start from, and the name and
 * address given with -c make it independent of the user's Git settings. A step that fails stops
 * the chain and makes execFileSync throw. It can run once per home folder, since mkdirSync refuses
 * a folder that exists.
 */
function makeRepositoryWithTwoWorktrees(): string {
  const repository = join(app.home, 'shop')
  mkdirSync(repository)
  const commands = `
    git init --initial-branch=main &&
    git -c user.name=a -c user.email=a@b commit --allow-empty --message=start &&
    git worktree add ../payments -b retry`
  execFileSync('sh', ['-c', commands], { cwd: repository, stdio: 'ignore' })
  return repository
}

test('the keyboard alone leads to a terminal in the second worktree of a new workspace', async () => {
  const repository = makeRepositoryWithTwoWorktrees()
  await window.press('Meta+KeyN')
  await window.type('Shop\n')
  await window.waitFor('.folder-browser-list .row', 'shop')
  await window.type('shop\n')
  await window.waitFor('.workspace-folder-choice dd', repository)
  // Elsewhere these keys change the window.
  await window.press('Meta+Enter')
  await window.waitFor('.workspace-row.is-active', 'Shop')
  expect(await window.evaluate('matchMedia("(display-mode: fullscreen)").matches')).toBe(false)

  // Each round presses the keys again instead of only counting again, until the picker lists both
  // worktrees.
  await expect
    .poll(async () => {
      await window.press('Meta+KeyY')
      return count('.quick-picker-list > .row')
    })
    .toBe(2)
  await window.press('Control+Digit3')
  await window.press('ArrowUp')
  await window.waitFor('.quick-picker-list .is-active', 'retry')
  // Capitals have to match the lower-case folder name `payments`, although the row was found by
  // its branch, retry. Enter has to wait until main is gone, or it could come before the filter
  // has worked.
  await window.type('PAYM')
  await window.waitForGone('.quick-picker-list > .row', 'main')
  await window.press('Enter')
  await window.waitFor('.view-tab.is-active', 'payments')
})

test('Control+W deletes a word in a shell, and Command+W closes nothing behind a dialog', async () => {
  await window.waitFor('.terminal-native-input:focus')
  await window.type('touch one two')
  await window.press('Control+KeyW')
  await window.press('Enter')
  await expect.poll(() => existsSync(join(app.home, 'payments/one'))).toBe(true)
  // This says something only after `one` exists, which shows that the shell has run the line. Had
  // Control+W not removed the last word, the same touch would have made both files.
  expect(existsSync(join(app.home, 'payments/two'))).toBe(false)

  await window.press('Meta+Shift+Slash')
  await window.waitFor('.keybinding-help')
  // The wrappers count the requests to close something and still pass them on, so Command+W can
  // close the tab at the end of this test.
  await window.evaluate(`{
    globalThis.closings = 0
    for (const member of ['prepareClosePane', 'prepareCloseSessionTab']) {
      const request = quilfen[member]
      quilfen[member] = (...words) => {
        closings++
        return request(...words)
      }
    }
  }`)
  for (const stroke of ['Meta+KeyW', 'Control+KeyW', 'Meta+Shift+KeyW', 'Meta+Shift+KeyX']) {
    await window.press(stroke)
  }
  // The core has sent its commands when it has answered.
  await window.evaluate('quilfen.getAppPreferences()')
  expect(await window.evaluate('closings')).toBe(0)
  await window.press('Escape')
  // The same stroke works once the dialog is gone, so the count of 0 was due to the dialog and not
  // to a dead key.
  await window.press('Meta+KeyW')
  await window.waitForGone('.view-tab', 'payments')
})

test('Control+Tab leads out of a terminal, and from there Tab to everything', async () => {
  await window.waitFor('.terminal-native-input:focus')
  await window.waitFor('.git-status-bar button', 'main')
  await window.press('Control+Tab')
  await window.waitFor('.git-status-bar :focus-visible')
  await window.press('Shift+Tab')
  // With nothing behind the terminal, the way leads round to the first control.
  await window.evaluate(`document.querySelector('.git-status-bar').style.display = 'none'`)
  await window.evaluate(`document.querySelector('[aria-label="Hide right sidebar"]').click()`)
  await window.waitForGone('.file-sidebar')
  await window.press('Control+Tab')
  await window.waitFor('.rail-close-button:focus-visible')
  await window.press('Shift+Tab')
  // Chromium leads it around the page, and for a moment nobody has it.
  await window.waitFor('.menu-title > button:focus')
  await window.press('ArrowRight')
  await window.press('Enter')
  await window.waitFor('.menu-item.is-active', 'Open File or Folder')
  await window.press('Escape')
  await window.press('Shift+Tab')
  await window.waitFor('.terminal-native-input:focus')
})

test('splits and closings that are pressed faster than the service answers take effect once a press', async () => {
  // One pane is open at first. Holding the keys counts as one press and the stroke after it as
  // another, so 1 + 2 gives 3 panes, and closing takes 3 - 2 back to 1. Nothing waits between the
  // two, so the second comes while the first may still be unanswered.
  for (const [stroke, panes] of [
    ['Meta+KeyD', 3],
    ['Meta+Shift+KeyX', 1],
  ] as const) {
    await window.hold(stroke)
    await window.press(stroke)
    await expect.poll(() => count('.terminal-pane')).toBe(panes)
  }
})

test('Control+Tab goes through the panes as they stand on the screen', async () => {
  // A piece of script that is put into larger ones. It sorts the panes by their left edge, so an
  // index means a place on the screen, whatever the order in the document. paneInUse gives -1
  // while no pane has the focus.
  const panes = `[...document.querySelectorAll('.terminal-pane')]
    .map(pane => ({ pane, left: pane.getBoundingClientRect().left }))
    .sort((one, other) => one.left - other.left)`
  const paneInUse = () =>
    window.evaluate<number>(`${panes}.findIndex(({ pane }) => pane.matches(':focus-within'))`)
  for (const newest of [1, 2, 3]) {
    await window.press('Meta+KeyD')
    await expect.poll(paneInUse).toBe(newest)
  }
  const leftmost = await window.evaluate<{ x: number; y: number }>(`
    (({ x, y }) => ({ x: x + 20, y: y + 100 }))(${panes}[0].pane.getBoundingClientRect())`)
  await window.pointer('mousePressed', leftmost)
  await window.pointer('mouseReleased', leftmost)
  await expect.poll(paneInUse).toBe(0)
  // From pane 0 three strokes lead to 1, 2 and 3. There is no polling here: the focus must have
  // moved by the time the press returns.
  for (const next of [1, 2, 3]) {
    await window.press('Control+Tab')
    expect(await paneInUse()).toBe(next)
  }
  // Waiting for the count keeps each press apart from the closing before it. The test leaves one
  // pane, as the next one needs.
  for (const left of [3, 2, 1]) {
    await window.press('Meta+KeyW')
    await expect.poll(() => count('.terminal-pane')).toBe(left)
  }
})

test('a terminal that could not be restored, but runs a program, stays open', async () => {
  await window.press('Meta+KeyD')
  // Nobody waits for a new terminal before typing into it.
  await window.type('cat > typed\n')
  await window.waitFor('.pane-close')
  // The rest of the test depends on `cat` running in the active pane, so this waits until the
  // service itself reports a running program there.
  await expect
    .poll(() =>
      window.evaluate(`quilfen.getSnapshot().then(async ({ activeView, workspaces: [{ sessionTabs: [tab] }] }) => {
        return (await quilfen.prepareClosePane(activeView.paneId, tab.layoutVersion)).processRunning
      })`),
    )
    .toBe(true)
  // Each snapshot that the page asks for from now on carries the current value of `issue` on the
  // panes of the first tab. Changing `issue` alone shows nothing; renaming the workspace or
  // opening a tab makes the window look again.
  await window.evaluate(`{
    const { getSnapshot } = quilfen
    globalThis.issue = 'lost'
    quilfen.getSnapshot = async () => {
      const snapshot = await getSnapshot()
      for (const pane of snapshot.workspaces[0].sessionTabs[0].panes) pane.restorationIssue = issue
      return snapshot
    }
    globalThis.renameWorkspace = async name => {
      const { workspaces: [{ id }] } = await getSnapshot()
      await quilfen.renameWorkspace(id, name)
    }
  }`)
  // The question can come in the middle of a stroke.
  await window.press('Meta')
  // With void the script returns at once, so the test does not wait for the renaming.
  await window.evaluate('void renameWorkspace("Lost")')
  await window.waitFor('dialog h2', 'Some terminals can’t be recovered')
  // It may also go by itself, while its user types on and the window is busy.
  await window.evaluate(`{
    document.querySelector('dialog').addEventListener('beforetoggle', () => {
      for (const start = performance.now(); performance.now() < start + 100; );
    })
    issue = null
    void renameWorkspace('Found')
  }`)
  const letters = 'abcdefghijklmnopqrstuvwxyz'.repeat(4)
  await window.type(`${letters}\n`)
  // The file must hold the 4 × 26 = 104 letters in order with their newline. A letter that went to
  // the closing dialog, or got lost while the window was busy for 100 ms, would be missing.
  await expect.poll(() => readFileSync(join(app.home, 'shop/typed'), 'utf8')).toBe(`${letters}\n`)
  await window.evaluate(`{
    issue = 'lost'
    void quilfen.createTemporaryTab()
  }`)
  // They cannot be closed by a slip of the hand.
  await window.waitFor('dialog button:focus', 'Later')
  await window.click('dialog button', 'OK')
  await window.waitForGone('dialog')
  await window.press('Meta+Digit1')
  await window.waitFor('.terminal-pane')
  // Of the two panes marked as lost, the one without a program has been closed, and the one in
  // which `cat` runs is left.
  expect(await count('.terminal-pane')).toBe(1)
})

test('a menu opens at the pointer whatever the scale', async () => {
  await window.evaluate(`quilfen.getAppPreferences().then(preferences =>
    quilfen.setAppPreferences({ ...preferences, appScale: 1.25 }))`)
  await window.waitUntil('document.body.currentCSSZoom === 1.25')
  // Listening in the capture phase records the pointer before handlers further down can stop the
  // event.
  await window.evaluate(
    'addEventListener("contextmenu", ({ x, y }) => { globalThis.pointer = { x, y } }, true)',
  )
  await window.rightClick('.workspace-row')
  await window.waitFor('.context-menu')
  const distance = await window.evaluate<number>(`{
    const { left, top } = document.querySelector('.context-menu').getBoundingClientRect()
    Math.hypot(left - pointer.x, top - pointer.y)
  }`)
  // Less than a pixel allows for rounding but not for a scale applied twice: at x = 100 that alone
  // would put the menu 25 pixels off.
  expect(distance).toBeLessThan(1)
})
