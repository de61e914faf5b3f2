/*
 * Drives the document editor in real windows and checks what reaches the disk, what comes back
 * after a crash and what is asked before text is lost. `beforeAll` writes `FILES` into a project
 * folder and makes two workspaces; the helpers open files, run commands and point at words,
 * waiting for the focus or a link where the next step needs it. The tests share `app` and `window`
 * and must run in order: tabs left open by the test of definitions are edited in the crash test,
 * which replaces `window`, and its unsaved text is what the last two tests count on.
 */
import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { lastPress } from '../driver/last-press'
import { chromiumProcesses } from '../driver/processes'
import { launchApp } from '../launch-app'
import { dataFolderIn } from '../remote/with-servers'

const FILES = {
  'notes.txt': '\ufeffone\r\ntwo\rstill two\r\nthree',
  'long.txt': Array.from({ length: 300 }, (_, line) => `line ${line}\n`).join(''),
  'latin.txt': Buffer.from('caf\xe9\n', 'latin1'),
  'data.bin': Buffer.from([0, 1, 2]),
  'wide.py': 'def f():\n    a = 1',
  Makefile: 'all:\n\techo a',
  'src/main.ts': `import { charge, retry } from './bank'\n\n// Three declines are final.\nexport function pay(order: Order) {\n  return retry(3, () => charge(order, 'card'))\n}\n`,
  'src/bank.ts': `export const limit = 3\n\nexport async function charge(order: Order) {}\nexport const retry = () => {}\n`,
  'tools/retry.py': 'def retry(times):\n    pass\n',
  // On the whole of this line, backtracking would take minutes.
  'src/slow.js': `charge(${`)${' '.repeat(5000)}:`.repeat(100)};\ncharge(1)\n`,
  'src/far.js': `faraway()\n${'// between\n'.repeat(2000)}function faraway(away) {}\n`,
}

let app: DrivenApp
let window: DrivenWindow

const path = (name: string) => join(app.home, 'shop', name)
const read = (name: string) => readFileSync(path(name), 'utf8')
const journal = () => readFileSync(join(dataFolderIn(app.home), 'document-recovery.json'), 'utf8')
/**
 * Typing goes to whatever has the focus, so tests wait for this before they press keys in an
 * editor.
 */
const FOCUSED = '.is-keyboard-focused .cm-content:focus'

beforeAll(async () => {
  app = await launchApp()
  for (const [name, content] of Object.entries(FILES)) {
    mkdirSync(dirname(path(name)), { recursive: true })
    writeFileSync(path(name), content)
  }
  window = await connectedWindow(app)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(path(''))}, 'Shop')`)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(path('tools'))}, 'Other')`)
  await window.click('.workspace-row', 'Shop')
  await window.waitFor('.workspace-row.is-active', 'Shop')
})

/**
 * Needs the terminal as the first view. Without the wait for its input, the command could be typed
 * into the editor that had the focus.
 */
async function run(command: string): Promise<void> {
  await window.press('Meta+Digit1')
  await window.waitFor('.terminal-native-input:focus')
  await window.type(`${command}\n`)
}

async function open(name: string): Promise<void> {
  await window.click('.file-row', basename(name))
  // The row opens a preview, and its tab is clicked too. The wait below goes by the full path,
  // since two files may share a base name.
  await window.click('.view-tab.is-preview', basename(name))
  await window.waitFor(`[data-document-path="${path(name)}"]:focus-within`)
}

async function pointIn(selector: string, across: number, down: number): Promise<{ x: number; y: number }> {
  return window.evaluate(`{
    const { left, top } = document.querySelector('${selector}').getBoundingClientRect();
    ({ x: left + ${across}, y: top + ${down} })
  }`)
}

async function followLink(point: { x: number; y: number }): Promise<void> {
  await window.holding('Control', async () => {
    for (const type of ['mouseMoved', 'mousePressed', 'mouseReleased'] as const)
      await window.pointer(type, point)
  })
}

/** Clicks with Control on the last line of the front editor that holds the word. */
async function goToDefinition(word: string): Promise<void> {
  // Each match replaces the one before, so the last one drawn remains. The range covers the second
  // letter, in `retry` the `e`, which puts the pointer inside the word rather than on its edge.
  const pointAtWord = () =>
    window.evaluate<{ x: number; y: number }>(`{
      const texts = document.createTreeWalker(document.querySelector('${FOCUSED}'), NodeFilter.SHOW_TEXT)
      const range = new Range()
      while (texts.nextNode()) {
        const start = texts.currentNode.data.indexOf('${word}')
        if (start >= 0) range.setStart(texts.currentNode, start + 1), range.setEnd(texts.currentNode, start + 2)
      }
      const { x, y, height } = range.getBoundingClientRect()
      ;({ x, y: y + height / 2 })
    }`)
  await window.holding('Control', async () => {
    let point = await pointAtWord()
    // What lies below a long line moves once that has been measured.
    await expect
      .poll(async () => {
        // Measured anew at each try, and the click below uses the place at which the link was last
        // found.
        point = await pointAtWord()
        await window.pointer('mouseMoved', point)
        return window.evaluate(`document.querySelector('${FOCUSED} .cm-definition-link')?.textContent`)
      })
      .toBe(word)
    for (const type of ['mousePressed', 'mouseReleased'] as const) await window.pointer(type, point)
  })
}

/** The cursor's line from the cursor on. */
const behindCursor = () =>
  window.evaluate(`{
    const line = document.querySelector('${FOCUSED} .cm-activeLine')
    const range = getSelection().getRangeAt(0).cloneRange()
    if (line) range.setEndAfter(line)
    range.toString()
  }`)

test('a file is saved byte for byte, follows the disk, and is not overwritten unasked', async () => {
  await run('quilfen open Makefile; quilfen open notes.txt')
  await window.waitFor('.view-tab.is-active', 'notes.txt')
  await window.click('[title="Makefile"] + .view-tab-close')
  await window.waitFor(FOCUSED)
  await window.type('zero\n')
  await window.setClipboardText('a\r\nb ')
  await window.press('Control+KeyV')
  await window.waitFor('.cm-line', 'b one')
  await window.press('Meta+KeyS')
  await window.waitForGone('.unsaved-mark')
  // Typed and pasted breaks are written as CRLF like most of the file's own, while the byte order
  // mark and the lone CR stay.
  expect(read('notes.txt')).toBe('\ufeffzero\r\na\r\nb one\r\ntwo\rstill two\r\nthree')

  appendFileSync(path('notes.txt'), '\r\nfour')
  await window.waitFor('.cm-line', 'four')
  // One typed character makes the text unsaved, so the next change on disk brings a warning where
  // the one before was simply taken over.
  await window.type('!')
  appendFileSync(path('notes.txt'), '\r\nfive')
  await window.waitFor('.document-bar', 'The file changed outside Quillfen.')
  await window.click('.document-bar button')
  await window.waitFor('dialog', 'Discard unsaved changes and reload this file?')
  await window.press('Enter')
  // There is still something to save, so Enter did not discard the text.
  await window.press('Control+KeyS')
  await window.waitFor('dialog', 'Overwrite the newer revision?')
  await window.press('Escape')
  await window.waitFor(FOCUSED)
  await window.press('Control+KeyS')
  await window.waitFor('dialog', 'Overwrite the newer revision?')
  // Whoever saves and writes on has not seen it.
  await window.press('Enter')
  await window.click('dialog button', 'Cancel')
  // The early Enter went into the text and not to the dialog, so `b !one` is now split into `b !`
  // and `one`.
  await window.waitForGone('.cm-line', '!one')
  await window.waitFor('.document-save:enabled')
  expect(read('notes.txt')).toContain('five')
  await window.click('.document-save')
  await window.click('dialog button', 'Save')
  await window.waitForGone('.document-bar')
  expect(read('notes.txt')).toMatch(/b !\r\none.*four$/s)
  await window.waitFor(FOCUSED)
  await window.press('Control+KeyF')
  await window.type('two\n')
  await window.click('[aria-label="Replace"]')
  await window.type('2\n\n')
  await window.press('Escape')
  await window.waitFor(FOCUSED)
  await window.press('Control+KeyS')
  await window.waitForGone('.unsaved-mark')
  expect(read('notes.txt')).toContain('\n2\rstill 2\r\n')
  await window.press('Meta+KeyR')
  await window.waitFor('.document-status', 'Already up to date')
  await window.press('Meta+KeyW')
})

test('Enter and Tab write what the file is indented by', async () => {
  // Enter repeats the indentation. Tab then fills up to the next stop: in `wide.py` the `b` stands
  // in column 4, counted from 0, so three spaces lead to column 8, where the Makefile gets one tab
  // character.
  for (const [name, last] of [
    ['wide.py', '    b   c'],
    ['Makefile', '\tb\tc'],
  ] as const) {
    await open(name)
    await window.press('Control+End')
    await window.type('\nb')
    await window.press('Tab')
    await window.type('c')
    await window.press('Control+KeyS')
    await window.waitForGone('.unsaved-mark')
    expect(read(name)).toBe(`${FILES[name]}\n${last}`)
    await window.press('Meta+KeyW')
    await window.waitForGone('.view-tab', name)
  }
})

test('an editor keeps its history and cursor through twenty dockings and another workspace, and closes after a question', async () => {
  await open('long.txt')
  await window.press('Control+End')
  await window.type('unsaved')
  // The editor follows its cursor in the next frame.
  await window.evaluate('new Promise(requestAnimationFrame)')
  await window.evaluate(
    `globalThis.scroller = document.querySelector('.cm-scroller'); scroller.scrollTop = 1000`,
  )
  await window.waitFor('.cm-line', 'line 60')
  // False once this very element has left the page, so an equal result later means the same editor
  // at the same scroll position.
  const place = () => window.evaluate('scroller.isConnected && scroller.scrollTop')
  const before = await place()
  await window.pointer('mousePressed', await pointIn('.view-tab.is-active', 50, 12))
  for (const across of [60, 50])
    await window.pointer('mouseMoved', await pointIn('.view-tab', across, 12), 'left')
  await window.waitFor('.merge-hint', 'ready to split')
  await window.pointer('mouseReleased', await pointIn('.view-tab', 50, 12))
  for (let docking = 0; docking < 20; docking++) {
    await window.waitFor('[aria-label="Open as Tab"]')
    // Even rounds dock at the top edge and odd ones at the left, so the width changes sides of 600
    // from round to round and shows that the new layout has come.
    const [across, down] = docking % 2 ? [10, 400] : [400, 10]
    const edge = await pointIn('.canvas', across, down)
    await window.pointer('mousePressed', await pointIn('.document-path', 5, 5))
    for (const x of [edge.x + 5, edge.x]) await window.pointer('mouseMoved', { ...edge, x }, 'left')
    await window.pointer('mouseReleased', edge)
    await window.waitUntil(`scroller.clientWidth ${docking % 2 ? '<' : '>'} 600`)
  }
  await window.click('[aria-label="Open as Tab"]')
  await window.waitForGone('.terminal-pane')
  await window.waitFor(FOCUSED)
  expect(await place()).toBe(before)

  await window.click('.workspace-row', 'Other')
  await window.waitForGone('.document-surface')
  await window.click('.workspace-row', 'Shop')
  await window.waitFor('.cm-activeLine', 'unsaved')
  await window.waitFor(FOCUSED)
  // Undo takes back the text typed before all the dockings, so the history has survived along with
  // the view.
  await window.press('Control+KeyZ')
  await window.waitFor('.cm-line', 'line 299')
  await window.waitForGone('.cm-line', 'unsaved')
  // From habit, Enter answers whatever is asked. It keeps the text.
  await window.press('Meta+KeyW')
  await window.waitFor('dialog', 'Discard unsaved changes?')
  await window.press('Enter')
  await window.waitForGone('dialog')
  await window.press('Meta+KeyW')
  await window.click('dialog button', 'Close')
  await window.waitFor('.terminal-native-input:focus')
})

test('what cannot be edited says why', async () => {
  await open('latin.txt')
  await window.waitFor('.document-bar', 'not valid UTF-8')
  await window.type('x')
  await window.waitForGone('.cm-line', 'x')
  await window.press('Meta+KeyW')
  await open('data.bin')
  await window.waitFor('.document-bar', 'This file is not text.')
  await window.press('Meta+KeyW')
})

test('Command+W closes the view in which it was pressed, however busy the core is', async () => {
  await open('data.bin')
  app.process.kill('SIGSTOP')
  try {
    await window.press('Meta+KeyW')
    await window.press('Meta+Digit1')
  } finally {
    // Continued even if a press fails, or the later tests would meet a stopped application.
    app.process.kill('SIGCONT')
  }
  // Both strokes were pressed while the core stood still. The close must hit the document,
  // although the terminal was chosen right after it.
  await window.waitForGone('.view-tab', 'data.bin')
  await window.waitFor('.terminal-native-input:focus')
})

test('a path in a terminal opens at its line, and names lead to their definitions', async () => {
  await run('clear; echo ./src/main.ts:5:10')
  // `clear` puts the output on the first row, so a point 8 pixels down lies on the path.
  const firstWord = await pointIn('.terminal-webgl-canvas', 30, 8)
  await expect
    .poll(async () => {
      await window.pointer('mouseMoved', firstWord)
      return window.evaluate(`document.querySelector('.is-link-hovered')?.title`)
    })
    .toContain(path('src/main.ts'))
  await followLink(firstWord)
  await window.waitFor(FOCUSED)
  await expect.poll(behindCursor).toMatch(/^retry\(3/)

  await goToDefinition('retry')
  await window.waitFor('.definition-picker', '2 definitions')
  await window.waitFor('.definition.is-active', 'bank.ts:4')
  // `bank.ts`, from which `main.ts` imports, is selected at first; going up leads to the
  // definition in `retry.py`.
  await window.press('ArrowUp')
  await window.press('Enter')
  await expect.poll(behindCursor).toBe('retry(times):')

  await open('src/far.js')
  await goToDefinition('faraway')
  await expect.poll(behindCursor).toBe('faraway(away) {}')

  await open('src/slow.js')
  await goToDefinition('charge')
  await expect.poll(behindCursor).toBe('charge(order: Order) {}')

  await window.click('[title="far.js"] + .view-tab-close')
  await window.waitForGone('.view-tab', 'far.js')
  // Closing a tab in the background leaves the focus in `bank.ts`, where the next test types.
  await window.waitFor(FOCUSED)
})

test('unsaved text is back after a crash, and saved text is not', async () => {
  await window.type('/*saved*/')
  await window.press('Control+KeyS')
  await window.waitForGone('.unsaved-mark')
  expect(read('src/bank.ts')).toContain('/*saved*/')
  for (const name of ['tools/retry.py', 'src/main.ts']) {
    await window.click('.view-tab-select', basename(name))
    await window.waitFor(`[data-document-path="${path(name)}"]:focus-within`)
    await window.type('survivor ')
  }
  await window.click('.workspace-row', 'Other')
  // `saved` would be a further match if the journal still held text that is already on disk. The
  // journal may be written a little later than the typing, hence the poll.
  await expect.poll(() => journal().match(/survivor |saved/g)).toEqual(['survivor ', 'survivor '])

  // The question comes also when the page is too busy to tell of its unsaved text in time.
  await window.evaluate(
    `addEventListener('beforeunload', () => { for (const end = Date.now() + 700; Date.now() < end; ); })`,
  )
  await window.pressCloseButton()
  await window.waitFor('dialog', 'Discard unsaved changes?')
  app.kill()
  await expect.poll(() => chromiumProcesses(app.home)).toEqual([])
  await app.start()
  window = await app.mainWindow()
  await window.click('.workspace-row', 'Shop')
  for (const name of ['retry.py', 'main.ts']) {
    await window.click('.view-tab-select', name)
    await window.waitFor('.cm-line', 'survivor ')
    await window.waitFor('.view-tab.is-active .unsaved-mark')
  }
  await window.click('.view-tab-select', 'bank.ts')
  await window.waitFor('.document-save:disabled')
})

test('a second window asks before it closes, and discards only its own text', async () => {
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const second = (await app.windows(2))[1]!
  await second.click('.workspace-row', 'Shop')
  // Files with unsaved text come first, and the others then push their tabs aside.
  await second.waitFor('.view-tab', 'bank.ts')
  await second.waitUntil(`document.querySelector('.tab-strip').getAnimations({ subtree: true }).length === 0`)
  await second.click('.view-tab-select', 'main.ts')
  await second.waitFor(`[data-document-path="${path('src/main.ts')}"]:focus-within`)
  await second.type('doomed ')
  await second.pressCloseButton()
  await second.waitFor('dialog', 'main.ts')
  // Seen in the journal first, or its absence at the end would prove nothing.
  await expect.poll(journal).toContain('doomed ')
  await lastPress(second.click('dialog button', 'Continue'))
  await expect.poll(() => journal().match(/survivor |doomed /g)).toEqual(['survivor ', 'survivor '])
})

test('a window that becomes the last one while it asks does so once, and then about quitting', async () => {
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const second = (await app.windows(2))[1]!
  await window.pressCloseButton()
  await window.waitFor('.question', 'Discard unsaved changes?')
  // The second window has no unsaved text of its own and closes without asking, which makes the
  // first the last one while its question is open.
  await second.pressCloseButton()
  await expect.poll(() => app.windows()).toHaveLength(1)
  // Another press during the question must not stack a second one; after Continue, the one about
  // quitting follows in a window of its own.
  await window.pressCloseButton()
  await window.click('.question button', 'Continue')
  const question = (await app.windows(2))[1]!
  await question.waitFor('.question', 'Quit Quillfen Terminal?')
  await window.waitForGone('.question')
  await lastPress(question.click('.question button', 'Cancel'))
  await expect.poll(() => app.windows()).toHaveLength(1)
  // Agreeing to discard has not yet removed the text, since Cancel kept the window open.
  expect(journal()).toContain('survivor ')
})
