/*
 * Works through the Edit menu wherever text can be held: a document, the search palette, a
 * terminal, and a web page with a frame in it. The tests share one launched application and one
 * window, and a small local server supplies the page. Menu clicks go to the window, while the
 * result is read from the page that was edited, so the two may be different targets. The editing
 * round leans on the clipboard that its own cut has filled.
 */
import { existsSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

const server = createServer(({ url }, response) => {
  response.setHeader('content-type', 'text/html')
  const { port } = server.address() as AddressInfo
  const frame = url === '/' ? `<iframe src="http://127.0.0.1:${port}/frame"></iframe>` : ''
  response.end(`<title>${url}</title><input value="words">${frame}`)
})
let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  app = await launchApp({ prepare: home => writeFileSync(join(home, 'notes.txt'), 'words') })
  window = await connectedWindow(app)
})
afterAll(() => void server.close())

/**
 * Waiting for the menu to go keeps the next press from landing on it.
 */
async function choose(item: string, menu = 'Edit'): Promise<void> {
  await window.click('.menu-title > button', menu)
  await window.click('.menu-item', item)
  await window.waitForGone('.menu')
}

/** Takes the words away and brings them back, in each way that the menu has. */
async function editByMenu(page: DrivenWindow, text: string): Promise<void> {
  // The order matters, as each row starts from what the last one left. Cut needs the selection and
  // fills the clipboard for both pastes. Delete leaves the clipboard alone, so the last row can
  // still bring the words back.
  for (const [item, result, expected] of [
    ['Select All', 'getSelection().toString()', 'words'],
    ['Cut', text, ''],
    ['Undo', text, 'words'],
    ['Redo', text, ''],
    ['Paste', text, 'words'],
    ['Select All', 'getSelection().toString()', 'words'],
    ['Delete', text, ''],
    ['Paste and Match Style', text, 'words'],
  ] as const) {
    await choose(item)
    // A menu item takes effect some time after the click, so the result is polled, and the message
    // tells which item failed.
    await expect.poll(() => page.evaluate(result), { message: item }).toBe(expected)
  }
}

test('the menu edits a document, and no key changes that from a dialog above it', async () => {
  await window.click('.file-row', 'notes.txt')
  await window.click('.cm-content')
  const text = `document.querySelector('.cm-content').innerText.trim()`
  await editByMenu(window, text)
  await choose('Open File or Folder', 'File')
  await window.waitFor('.path-chooser')
  // An undo that reached the document behind the dialog would take back the last paste, and the
  // words expected below would be gone.
  await window.press('Control+KeyZ')
  await window.press('Escape')
  await window.waitFor('.cm-content:focus')
  expect(await window.evaluate(text)).toBe('words')
})

test('the menu edits in a dialog, which stays open', async () => {
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette input:focus')
  await window.enter('words')
  await editByMenu(window, `document.querySelector('.search-palette input').value`)
  await window.press('Escape')
  await window.waitForGone('.search-palette')
})

test('the menu pastes into a terminal, and copies all that it has printed', async () => {
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  await window.setClipboardText('pasted')
  const exists = (name: string) => existsSync(join(app.home, name))
  // The read ends after six characters, which is just the length of the pasted word, so no Enter
  // is needed. The first file tells that the command has begun.
  await window.type('touch ready; read -n 6 name; touch $name\n')
  await expect.poll(() => exists('ready')).toBe(true)
  await choose('Paste')
  await expect.poll(() => exists('pasted')).toBe(true)

  const numbers = Array.from({ length: 5000 }, (_, index) => index + 1).join('\n')
  await window.type('clear; seq 5000; touch counted\n')
  await expect.poll(() => exists('counted')).toBe(true)
  // Quick users copy before all is selected.
  await choose('Select All')
  await choose('Copy')
  await expect.poll(() => window.clipboardText()).toContain(numbers)

  // Emptied first, or the text from the menu's copy would satisfy the check of the keys.
  await window.setClipboardText('')
  await window.press('Control+Shift+KeyA')
  await window.press('Control+Shift+KeyC')
  await expect.poll(() => window.clipboardText()).toContain(numbers)
})

test('the menu edits a page and its frames, which have the keyboard again after it', async () => {
  await window.rightClick('.new-tab-button')
  await window.click('.row', 'Browser')
  await window.click('input[type="text"]')
  await window.press('Control+KeyA')
  await window.enter(`http://localhost:${(server.address() as AddressInfo).port}/`)
  await window.click('.primary-button', 'Start browsing')
  for (const [type, address] of [
    ['webview', 'localhost'],
    ['iframe', '/frame'],
  ] as const) {
    // Looking for a page that is not there yet rejects, which counts as undefined here so that the
    // poll goes on.
    await expect.poll(() => app.embedded(type, address).catch(() => undefined)).toBeDefined()
    const page = await app.embedded(type, address)
    await page.waitUntil(`document.querySelector('input') !== null`)
    await page.click('input')
    await page.waitUntil(`document.querySelector('input').matches(':focus')`)
    // By the next press in the window, Chromium has often forgotten who has the keyboard.
    await window.evaluate('document.activeElement.blur()')
    await editByMenu(page, `document.querySelector('input').value`)
    await page.waitUntil(`document.hasFocus() && document.querySelector('input').matches(':focus')`)
  }
})
