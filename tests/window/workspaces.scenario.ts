/*
 * Drives workspaces, terminals and dialogs by keyboard and mouse, and judges where the keystrokes
 * went by the files that real shells leave in the app's home. The tests share one app and build on
 * each other in order: the first makes the workspace Shop, the second returns to it, the third
 * moves its folder away and points it to the new place, and the last two use the terminal open
 * there. `answerOnceTyped` is called before the action whose request it names, so that typing
 * falls into the time before the answer.
 */
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeAll, expect, test } from 'vitest'
import { LOOKS_UP_AFTER_MS } from '../../src/domain/typing-pause'
import type { DrivenApp } from '../driver'
import { answerOnceTyped } from '../driver/answer-once-typed'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp()
  window = await connectedWindow(app)
})

const path = (name: string) => join(app.home, name)

/**
 * Selects what is in the focused field, so that typing replaces it. A line break at the end of the
 * text also presses Enter.
 */
async function replaceText(text: string): Promise<void> {
  await window.press('Control+KeyA')
  await window.type(text)
}

test('a workspace and its folder are made with the keyboard alone', async () => {
  // An ordinary file, not a folder: choosing it has to be refused.
  writeFileSync(path('notes'), '')
  await window.evaluate('document.querySelector(".rail-section-add").focus()')
  await window.press('Enter')
  await window.waitFor('dialog input[placeholder]')
  await window.type('Shop\n')
  await window.waitFor('.folder-browser-list .row')

  await replaceText('notes\n')
  await window.waitFor('[role="alert"]', 'Choose a folder to continue.')
  await window.press('Control+KeyA')
  await window.press('Backspace')
  await window.press('Enter')
  await window.waitFor('[role="alert"]', 'Enter a file or folder path.')
  await window.type('shop')
  await window.waitFor('.directory-create-option', 'Make new folder')
  await window.press('ArrowDown')
  await window.press('Enter')
  await window.waitFor('.workspace-folder-choice dd', path('shop'))
  // What its user types on, while it is being made, too, is meant for its terminal.
  await answerOnceTyped(window, 'createWorkspace')
  // Pressed twice at once, yet only one workspace may come of it, as the count of rows below
  // checks.
  await Promise.all([window.press('Control+Enter'), window.press('Control+Enter')])
  await window.type('touch typed!\n')
  await expect.poll(() => existsSync(path('shop/typed!'))).toBe(true)
  await window.waitForGone('dialog')
  await window.waitFor('.workspace-row.is-active', 'Shop')
  expect(await window.evaluate('document.querySelectorAll(".workspace-row").length')).toBe(1)

  // A press on the shown workspace leads back there from a terminal that is still to come.
  await window.type('HERE=turned\n')
  await answerOnceTyped(window, 'createSessionTab')
  await window.press('Meta+KeyT')
  await window.click('.workspace-row', 'Shop')
  await window.type('touch $HERE!\n')
  await expect.poll(() => existsSync(path('shop/turned!'))).toBe(true)
})

test('what is typed while a workspace closes is meant for what comes after it', async () => {
  await window.evaluate(`quilfen.createWorkspace('${app.home}', 'Old')`)
  await window.click('.workspace-row', 'Old')
  await window.waitFor('.terminal-native-input:focus')
  await answerOnceTyped(window, 'closeWorkspace')
  await window.hover('.workspace-row', 'Old')
  await window.click('[aria-label="Close Old"]')
  await window.waitFor('dialog')
  await window.type('touch unseen\n')
  await window.click('dialog button', 'Close')
  await window.type('touch next!\n')
  // A shell runs its lines in order, so once `next!` is there, an `unseen` that had reached the
  // same shell would be there, too.
  await expect.poll(() => existsSync(path('shop/next!'))).toBe(true)
  expect(existsSync(path('shop/unseen'))).toBe(false)
})

test('a workspace whose folder has moved is asked about once, and goes on in another one', async () => {
  // From here on `cat` writes each finished line to a file outside the folder that is about to
  // move. The file's appearance shows that the redirection is in place.
  await window.type('cat > ../words.txt\n')
  await expect.poll(() => existsSync(path('words.txt'))).toBe(true)
  renameSync(path('shop'), path('moved'))
  // The window looks for it whenever its user comes back, who may be typing by then.
  await window.evaluate(`dispatchEvent(new Event('focus'))`)
  // How many letters go in before the dialog opens differs from run to run, hence `w+` in the
  // pattern. The rest of the word is typed with the dialog open and still has to end up in the
  // same line.
  do await window.type('w')
  while (await window.evaluate('document.querySelector("dialog:modal") === null'))
  await window.type('ords\n')
  await window.click('dialog button', 'Later')
  await expect.poll(() => readFileSync(path('words.txt'), 'utf8')).toMatch(/^w+ords\n$/)

  // What is meant for a terminal that cannot open there reaches no other one, but what follows the answer does.
  await window.click('.new-tab-button')
  await window.waitFor('dialog')
  await window.type('lost\n')
  // Twice the pause, so that the second text comes when typing no longer counts as going on.
  // Neither text may reach the `cat` in the other terminal.
  await sleep(2 * LOOKS_UP_AFTER_MS)
  await window.type('also lost\n')
  await window.click('dialog button', 'Later')
  await window.type('end\n')
  await expect.poll(() => readFileSync(path('words.txt'), 'utf8')).toMatch(/^w+ords\nend\n$/)
  // Ends `cat` at the start of an empty line and gives the terminal back to its shell.
  await window.press('Control+KeyD')

  await window.click('.new-tab-button')
  await window.waitFor('dialog h2', 'Workspace folder not found')
  await window.press('Enter')
  await window.waitFor('dialog h2', 'Change folder for Shop')
  await window.waitFor('.folder-browser-list .row', 'moved')
  // A folder counts as soon as its whole name is typed.
  await window.type('moved')
  await window.waitFor('.workspace-folder-choice dd', path('moved'))
  await window.press('Control+Enter')
  await window.waitForGone('dialog')
  await window.click('.new-tab-button')
  await window.waitFor('.view-tab.is-active', 'moved')
  await window.click('.workspace-disclosure')
  await window.waitUntil('document.activeElement.matches(".terminal-native-input")')
})

test('a program is ended only after a yes', async () => {
  await window.click('[aria-label="Split right"]')
  await window.waitFor('.pane-close')
  const paneId = await window.evaluate<string>(
    'document.querySelector(".terminal-pane.is-focused").dataset.paneId',
  )
  // An expression for the page, evaluated afresh at each use. It looks up the tab that holds the
  // pane, because the question needs the tab's present layout version, and gives undefined once no
  // tab has the pane.
  const isRunning = `quilfen.getSnapshot().then(async ({ workspaces }) => {
    const tab = workspaces[0].sessionTabs.find(({ panes }) => panes.some(({ id }) => id === '${paneId}'))
    return tab && (await quilfen.prepareClosePane('${paneId}', tab.layoutVersion)).processRunning
  })`
  // Input is accepted with the epoch that taking control returns. The doubled backslash leaves
  // `\n` for the page's own string, where it becomes the line break that starts the program.
  await window.evaluate(`quilfen.getSnapshot().then(async ({ activeView }) => {
    const { epoch } = await quilfen.acquireControl(activeView.sessionTabId, true)
    await quilfen.sendInput('${paneId}', epoch, new TextEncoder().encode('sleep 100\\n'))
  })`)
  await window.waitUntil(isRunning)

  await window.click('.is-focused .pane-close')
  await window.waitFor('dialog', 'Any running process in this pane will be terminated.')
  await window.press('Escape')
  await window.waitForGone('dialog')
  // Escape has to leave both the pane and its program as they were.
  expect(await window.evaluate(isRunning)).toBe(true)
  await window.click('.is-focused .pane-close')
  await window.click('dialog .primary-button')
  await window.waitForGone('.pane-close')
})

test('a tab has its automatic name back in every window', async () => {
  // A second start with the same home opens a window in the running app and then exits by itself;
  // only after that are two windows expected.
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const [, other] = await app.windows(2)
  await window.rightClick('.view-tab.is-active .view-tab-select')
  await window.click('[role="menuitem"]', 'Rename')
  await window.waitFor('dialog input')
  // Escape has to end only the unfinished composition. If it closed the dialog, the name typed
  // next would have no field to go to.
  await window.compose('に')
  await window.press('Escape')
  await window.type('Server')
  await window.press('Enter')
  await other!.waitFor('.view-tab', 'Server')

  await window.rightClick('.view-tab.is-active .view-tab-select')
  await window.click('[role="menuitem"]', 'Use automatic name')
  await other!.waitForGone('.view-tab', 'Server')
  await window.waitForGone('.view-tab', 'Server')
  // What the page keeps itself is the same everywhere, too.
  await window.click('.workspace-disclosure')
  await other!.waitFor('.workspace-disclosure[aria-expanded="false"]')
})
