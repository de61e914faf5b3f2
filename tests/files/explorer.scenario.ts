/*
 * Drives the file tree of one application window with mouse and keyboard, and checks the outcome
 * both in the window and on the disk. All tests share the window and the folder `shop`, which are
 * set up once, and they build on each other: files, selection and open tabs of one test are still
 * there in the next. So they have to run in their order, and a changed name or file can break a
 * later test.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { readTree, writeTree } from '../../src/service/testing/files'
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
  // `ab` begins like `a`, so a rename of `a` that went by the bare start of a path would catch it,
  // too. The three `x.txt` differ in content, which tells later which one has survived.
  writeTree(at(''), {
    'a/x.txt': 'first',
    'ab/y.txt': 'y',
    'ab/x.txt': 'second',
    'to/x.txt': 'old',
    'docs/notes/of the first meeting/with the bank/in march/': '',
  })
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(at('.'))}, 'Shop')`)
  await window.click('.workspace-row')
  await window.waitFor(row('a'))
})

/**
 * Reads `app` at each call, so it works only once the application is launched. Dots are resolved:
 * `../listed` is a file in the home folder, beside `shop`.
 */
const at = (name: string) => join(app.home, 'shop', name)
const row = (name: string) => `[data-file-path="${at(name)}"]`
const focusTree = () => window.evaluate('document.querySelector(".file-tree").focus()')
/**
 * Operations on files go on after the window has shown their first effects. The next one waits
 * here until the tree offers to make a file again.
 */
const untilIdle = () => window.waitFor('[aria-label="New file"]:enabled')

async function choose(name: string, item: string): Promise<void> {
  await untilIdle()
  await window.rightClick(row(name))
  await window.click('[role="menuitem"]', item)
}

async function addToSelection(...names: string[]): Promise<void> {
  for (const name of names) await window.holding('Control', () => window.click(row(name)))
}

/**
 * The line break at the end is the Enter that confirms. Without the wait for the field, the first
 * letters could go to the tree.
 */
async function goTo(text: string): Promise<void> {
  await focusTree()
  await window.press('Control+KeyL')
  await window.waitFor('.location-popup input:focus')
  await window.type(`${text}\n`)
}

test('the tree follows a terminal, which takes the paths of dragged rows', async () => {
  await window.waitFor('.terminal-native-input:focus')
  // The second line stays unfinished: the dragged paths become the arguments of `ls`, and the
  // redirection typed after the drop completes it. The blank in `new one` shows whether paths
  // arrive quoted, as each has to come out as one line.
  await window.type("touch 'new one'\nls -d ")
  await addToSelection('new one', 'to')
  expect(await window.unnamedControls()).toEqual([])
  await window.drag(row('to'), '.terminal-webgl-canvas')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('> ../listed\n')
  await expect.poll(() => readFileSync(at('../listed'), 'utf8')).toBe(`${at('new one')}\n${at('to')}\n`)
})

test('another program can take dragged rows as files', async () => {
  // Both rows are still selected from the test before, so dragging one takes the other along.
  expect(await window.dragOut(row('to'))).toEqual([at('new one'), at('to')])
})

test('a nested name makes its folders and opens the file, and one undo takes all back', async () => {
  await choose('docs', 'New File')
  await window.waitFor('.inline-name input:focus')
  // This is the name of a folder in `docs`, and is refused as it stands. The typing goes on from
  // there, which makes it `notes2/b/c.txt`.
  await window.type('notes')
  await window.waitFor('.inline-name [role="alert"]', '“notes” already exists in this folder.')
  await window.type('2/b/c.txt\n')
  await window.waitFor(`${row('docs/notes2/b/c.txt')}.is-active.is-open`)
  await window.waitFor('.cm-content:focus')
  await untilIdle()
  await focusTree()
  await window.press('Control+KeyZ')
  // Only the topmost new folder is named, since `b` and `c.txt` go with it.
  await window.waitFor('dialog', `This moves “${at('docs/notes2')}” to the Trash.`)
  await window.click('dialog button', 'Undo')
  await window.waitFor('.system-toast', 'Undid new file')
  await window.waitForGone('.view-tab', 'c.txt')
  expect(readdirSync(at('docs'))).toEqual(['notes'])
})

test('what is typed on for a file that is made or opened arrives there, and renames none', async () => {
  // Puts a tab in front that could wrongly receive what is typed for the next file.
  await window.click(row('new one'))
  await window.waitFor('.view-tab.is-preview', 'new one')
  const make = async (name: string) => {
    await untilIdle()
    await window.click('[aria-label="New file"]')
    await window.waitFor('.inline-name input:focus')
    await window.type(`${name}\n`)
  }
  const openAgain = async (name: string) => {
    await addToSelection(name)
    await window.press('Control+ArrowDown')
  }
  await window.evaluate('navigator.clipboard.writeText("more")')
  writeFileSync(at('blank'), '')
  // Each row has a file, the request during which the typing goes on, and the way to open it. All
  // four files are empty at first, so the text at the end must be exactly what was pasted and
  // typed.
  for (const [name, request, open] of [
    ['fresh', 'runFileOperations', make],
    ['fresher', 'openFile', make],
    ['new one', 'openFile', openAgain],
    ['blank', 'statPath', goTo],
  ] as const) {
    await answerOnceTyped(window, request)
    await open(name)
    await window.press('Control+KeyV')
    await window.type('\nwords!')
    await window.waitFor('.view-tab.is-active', name)
    await window.waitFor('.cm-content:focus')
    await window.press('Control+KeyS')
    await expect.poll(() => readFileSync(at(name), 'utf8')).toBe('more\nwords!')
    await window.press('Meta+KeyW')
    // What was in front has got nothing, and has given way.
    await window.waitForGone('.view-tab', 'new one')
  }

  // What cannot be typed into leaves it to nobody, also when it is closed.
  writeFileSync(at('data'), '\0')
  await window.waitFor(row('data'))
  await answerOnceTyped(window, 'openFile')
  await openAgain('data')
  // If the terminal got this, it would make a file `unseen`. The check for that comes at the end
  // of the test, and covers the later attempts, too.
  await window.type('touch unseen\n!')
  await window.waitFor('.view-tab.is-active', 'data')
  await window.press('Meta+KeyW')
  await window.waitFor('.terminal-native-input:focus')

  // Nor does the terminal run the rest of what is typed for one that cannot be made.
  await answerOnceTyped(window, 'runFileOperations')
  // Cannot be made, because `ab/y.txt` is a file and not a folder.
  await make('ab/y.txt/x')
  await window.type('words!')
  await window.waitFor('.system-toast', 'Could not create file')
  await window.type('touch unseen\n')
  await window.waitFor('.terminal-native-input:focus')
  await window.click('.system-toast [aria-label^="Dismiss"]')

  // A new file takes nothing of what its user types elsewhere by then.
  await answerOnceTyped(window, 'openFile')
  await make('freshest')
  await window.click('.terminal-webgl-canvas')
  await window.type('touch ../seen!\n')
  // Once this file is there, the shell has also run whatever reached it earlier. Only then does
  // the absence of `unseen` prove anything. Stray words before the command would have spoiled it,
  // and this file would be missing.
  await expect.poll(() => existsSync(at('../seen!'))).toBe(true)
  expect(existsSync(at('unseen'))).toBe(false)
  await window.waitFor('.view-tab.is-active', 'freshest')
  await window.press('Meta+KeyW')
})

test('a document follows its renamed folder, and unsaved text keeps its file', async () => {
  await goTo('ab/y.txt')
  await window.waitFor('.cm-content:focus')
  // Never saved, so that the deletion of `ab` below has a reason to be refused.
  await window.type('unsaved ')
  await window.click('button', 'Back to workspace')
  await window.click(row('a'))
  await window.click(row('a/x.txt'))
  await window.waitFor(`${row('a/x.txt')}.is-open`)
  await choose('a', 'Rename')
  await window.type('b\n')
  await window.waitFor(`${row('b/x.txt')}.is-open`)
  await window.waitFor('.view-tab', 'y.txt')

  await choose('ab', 'Delete')
  await window.click('dialog .primary-button')
  await window.waitFor('.system-toast', 'Save or close unsaved files first')
  expect(existsSync(at('ab/y.txt'))).toBe(true)
})

test('two files of one name both survive a drop with Replace, and a cut is pasted by the keyboard', async () => {
  await window.click(row('ab'))
  await window.waitFor(row('ab/x.txt'))
  // Takes `ab`, which was just clicked, out of the selection. Only the two files are to be moved.
  await window.press('Escape')
  await addToSelection('b/x.txt', 'ab/x.txt')
  await window.drag(row('ab/x.txt'), row('to'))
  await window.click('dialog button', 'Replace')
  await window.waitForGone(row('ab/x.txt'))
  await untilIdle()
  // The first file replaces the `old` one in `to`. The second must not replace the first in turn,
  // and gets a name of its own.
  expect(readTree(at('to'))).toEqual({ 'x.txt': 'first', 'x copy.txt': 'second' })

  await focusTree()
  // Cuts the last row, `new one`, and pastes it into the first, the folder `ab`.
  for (const stroke of ['End', 'Control+KeyX', 'Home', 'Control+KeyV']) await window.press(stroke)
  await window.waitFor(row('ab/new one'))
  await choose('to', 'Export Copies')
  await window.click('.path-chooser button', 'Download here')
  await expect.poll(() => existsSync(join(app.home, 'to/x copy.txt'))).toBe(true)
})

test('typed paths, a trail that folds, and a search', async () => {
  await goTo('~user')
  await window.waitFor('.explorer-error', "Use ~/ for this machine's home directory.")
  // The doubled slash and the one at the end must not matter.
  await goTo('docs//notes/of the first meeting/with the bank/in march/')
  await window.waitFor('.empty-note', 'This folder is empty.')
  // The trail is too long for its bar, so `notes` can only be reached through the folded part.
  await window.click('.location-bar > .is-ellipsis button')
  await window.click('.location-popup .row', 'notes')
  await window.waitFor('.location-bar > * > [aria-current]', 'notes')
  await window.waitFor('.file-tree:focus')
  await window.press('Control+KeyF')
  await window.type('march')
  // The path is relative to `notes`, where the search began.
  await window.waitFor('.file-row', 'of the first meeting/with the bank/in march')
  await window.press('Escape')
  await window.waitFor('.explorer-status', '1 item')
})

test('a large folder keeps few rows, and its scroll when it is left', async () => {
  mkdirSync(at('many'))
  for (let number = 1; number <= 3000; number++) writeFileSync(at(`many/${number}`), '')
  await goTo(at('many'))
  await window.waitFor('.explorer-status', '3,000 items')
  await window.press('End')
  // This row is near the end only if names are sorted as numbers. Sorted as text, hundreds of
  // names from `3` to `999` would follow it, and it would not be drawn.
  await window.waitFor(row('many/2999'))
  expect(await window.evaluate('document.querySelectorAll(".file-row").length')).toBeLessThan(100)
  await window.press('Alt+ArrowUp')
  await window.waitFor(row('docs'))
  await window.press('Alt+ArrowLeft')
  // So few rows are drawn that this one shows up only if the list is back at its old place, not at
  // its top.
  await window.waitFor(row('many/2999'))
})

test('who is at work in the tree keeps the keyboard when the front view goes', async () => {
  await goTo(at('to'))
  await window.click(row('to/x.txt'))
  await window.waitFor('.view-tab.is-active', 'x.txt')
  await window.evaluate(`(async () => {
    const { workspaces: [{ id }] } = await quilfen.getSnapshot()
    const tab = await quilfen.createSessionTab(id, ${JSON.stringify(at('to'))})
    await quilfen.renameSessionTab(tab.id, 'other')
  })()`)
  // Visited just before `x.txt`, so that it comes to the front when that file is deleted. It is a
  // terminal, which would otherwise take the keyboard.
  await window.click('.view-tab', 'other')
  await window.click(row('to/x.txt'))
  await window.waitFor('.view-tab.is-active', 'x.txt')
  await window.press('Delete')
  await window.click('dialog .primary-button')
  await window.waitFor('.view-tab.is-active', 'other')
  await window.waitFor('.file-tree:focus')
  await window.waitFor(`${row('to/x copy.txt')}.is-active.is-focused`)
  await untilIdle()
  await window.press('Control+KeyZ')
  await window.waitFor('.system-toast', 'Deleted items are in the Trash')
  await window.waitFor('.system-toast', 'x.txt')

  await untilIdle()
  await window.click('[aria-label="New file"]')
  await window.type('half')
  // Closes `other`, the last session tab, from outside, as a click would itself move the focus.
  // Closing needs the token and the layout version that the preparation was made for.
  await window.evaluate(`(async () => {
    const { workspaces: [{ sessionTabs }] } = await quilfen.getSnapshot()
    const { id, layoutVersion } = sessionTabs.at(-1)
    const { token } = await quilfen.prepareCloseSessionTab(id, layoutVersion)
    await quilfen.closeSessionTab(id, layoutVersion, token)
  })()`)
  await window.waitForGone('.view-tab', 'other')
  await window.type(' a name\n')
  // Both halves are in one name, so the field has kept the keyboard while the tab went.
  await window.waitFor(row('to/half a name'))
})
