/*
 * Drives the app's window against a remote host whose line can be slowed, delayed or cut, and
 * moves files both ways by menu, drop, drag, preview and clipboard. Results are read straight from
 * the disk, since the host's home and the app's home are both folders here. One host, one app and
 * one window serve all tests, which therefore depend on their order: files made by one are used by
 * a later one, and a speed that is set stays until it is set again. Transfers of the huge files
 * never finish at the slow speed, which leaves time to cancel, quit or break them.
 */
import {
  existsSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { PNG } from 'pngjs'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { writeTree } from '../../src/service/testing/files'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { chromiumProcesses } from '../driver/processes'
import { launchApp } from '../launch-app'
import { type SSHHost, startSSHHost } from '../remote/ssh-host'
import { showServer, withServers } from '../remote/with-servers'

/**
 * Filled before the first test. The window is replaced when the app restarts, so the helpers read
 * it at each call and must not keep a copy.
 */
let host: SSHHost
let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  host = await startSSHHost()
  host.installService()
  app = await launchApp(withServers([host]))
  window = await connectedWindow(app)
  // A name that ends in a slash becomes a folder, the others become files with the given text.
  writeTree(remote(''), { 'notes.txt': 'remote', 'in/': '', 'new/': '', large: '', 'film.mp4': '' })
  writeTree(local(''), { "it's": '1', two: '2', late: '', 'folder/': '', huge: '' })
  // They take no room on the disk, and never arrive over a slow line.
  for (const path of [remote('large'), remote('film.mp4'), local('huge')]) truncateSync(path, 2 ** 30)
  await showServer(window)
  // The path becomes a string literal in the page's own code, hence the JSON.
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(remote('.'))}, 'Shop')`)
  await window.click('.workspace-row')
  await window.waitFor(row('in'))
})
// So many notices would come to lie over the files, just when the pointer is there.
beforeEach(() =>
  window.evaluate(
    `for (const button of document.querySelectorAll('.system-toast [aria-label^="Dismiss"]')) button.click()`,
  ),
)
afterAll(() => host.stop())

const remote = (name: string) => join(host.home, 'shop', name)
/**
 * Names are resolved from Downloads, so '../saved' is a file in the home folder itself.
 */
const local = (name: string) => join(app.home, 'Downloads', name)
const row = (name: string) => `[data-file-path="${remote(name)}"]`
const textOf = (path: string) => readFileSync(path, 'utf8')
const screen = () =>
  window.evaluate(`quilfen.getSnapshot()
    .then(({ workspaces }) => quilfen.subscribeTerminal(workspaces[0].sessionTabs[0].panes[0].id))
    .then(({ grid }) => JSON.stringify(grid))`)

async function choose(name: string, item: string): Promise<void> {
  await window.rightClick(row(name))
  await window.click('[role="menuitem"]', item)
}

/**
 * Returns as soon as the transfer is shown as running, with the file still incomplete. Callers
 * slow the line first, or it could be over before they act.
 */
async function downloadLarge(): Promise<void> {
  await choose('large', 'Download')
  await window.waitFor('.path-chooser button', 'Download here')
  await window.press('Enter')
  await window.waitFor(`.file-transfer strong[title="${remote('large')}"]`, 'Downloading large')
}

test('a canceled transfer leaves nothing on either side', async () => {
  // At 20 million bits a second, 2 ** 30 bytes take about 429 seconds, so the transfer is surely
  // under way when it is canceled.
  host.line.bitsPerSecond = 20e6
  await window.dropFiles(row('in'), [local('huge'), local('two')])
  await window.click('.file-transfer button', 'Cancel')
  expect(await window.unnamedControls()).toEqual([])
  // Declining must leave the upload running, which the second press on Cancel relies on.
  await window.click('dialog button', 'Keep Uploading')
  await window.click('.file-transfer button', 'Cancel')
  await window.click('dialog button', 'Cancel Upload')
  await window.waitFor('.file-transfer', 'Upload canceled: huge')
  // Neither the part of the first file nor the second file, which was still to come, may remain.
  expect(readdirSync(remote('in'))).toEqual([])

  const before = readdirSync(local(''))
  await downloadLarge()
  await window.click('.file-transfer button', 'Cancel')
  await window.waitFor('.file-transfer', 'Download canceled: large')
  expect(readdirSync(local(''))).toEqual(before)
  // Canceling is the user's own wish and must not be reported as a failure as well.
  expect(await window.evaluate('document.body.innerText')).not.toContain('Could not download')
  host.line.bitsPerSecond = Number.POSITIVE_INFINITY
})

test('a large film is copied for its preview when its user asks for it, and for as long as its tab is open', async () => {
  await window.click(row('film.mp4'))
  await window.waitFor('.structured-data-failure', '“film.mp4” has 1.0 GB.')
  // Opening the file starts no transfer by itself. The query gives null while there is no card for
  // it.
  expect(
    await window.evaluate(`document.querySelector('.file-transfer strong[title="film.mp4"]')`),
  ).toBeNull()
  host.line.bitsPerSecond = 20e6
  await window.click('.structured-data-failure button', 'Download')
  await window.waitFor('.file-transfer button', 'Cancel')
  // Closing the tab is what cancels the copy here; its Cancel button is not pressed.
  await window.press('Meta+KeyW')
  await window.waitFor('.file-transfer', 'Download canceled: film.mp4')
  host.line.bitsPerSecond = Number.POSITIVE_INFINITY
})

test('files that are dropped on a remote terminal are uploaded, and their paths there are typed', async () => {
  await window.click('.terminal-webgl-canvas')
  await window.type('cat ')
  await window.dropFiles('.terminal-webgl-canvas', ['two', 'folder', "it's"].map(local))
  await window.waitFor('dialog', 'Upload 2 files to this server?')
  await window.waitFor('.system-toast', '1 folder was not uploaded')
  await window.press('Enter')
  await window.waitFor('.file-transfer', "Uploaded it's")
  await window.waitFor('.terminal-native-input:focus')
  // The apostrophe in the name has to be quoted for the shell, and the quoted path ends in these
  // two characters.
  await expect.poll(screen).toContain("s'")
  await window.type('> both\n')
  // The files hold 2 and 1 without line ends, so 21 shows that both paths were typed, in the order
  // of the drop.
  await expect.poll(() => textOf(remote('both'))).toBe('21')

  writeFileSync(remote('two'), 'taken')
  await window.dropFiles('.terminal-webgl-canvas', [local('two')])
  await window.click('dialog button', 'Upload to Pane Folder')
  await window.waitFor('.file-transfer', 'File already exists: two')
  await window.waitFor('.system-toast', 'Destination already exists: ')
  // A name that is taken on the server is refused, and the file there keeps its text.
  expect(textOf(remote('two'))).toBe('taken')
})

test('over a slow line, what is typed goes where its user types, and nothing comes in between', async () => {
  host.line.roundTripMs = 300
  await window.dropFiles('.terminal-webgl-canvas', [local('late')])
  await window.click('dialog button', 'Upload to Temporary Folder')
  // The focus leaves the terminal and comes back while the upload runs, so the user is typing
  // there again when it ends.
  await window.click(row('notes.txt'))
  await window.click('.terminal-webgl-canvas')
  let isUploaded = false
  void window.waitFor('.file-transfer', 'Uploaded late').then(() => (isUploaded = true))
  await window.type('echo ')
  // Typing goes on until the notice appears. A path that the finished upload put into the line
  // would stand among the letters, and the pattern below would not match.
  for (; !isUploaded; await sleep(50)) await window.type('a')
  await window.type('b > words\n')
  await expect.poll(() => existsSync(remote('words')) && textOf(remote('words'))).toMatch(/^a+b\n$/)

  await choose('new', 'New File')
  await window.type('name\n')
  await window.waitFor(`${row('new/name')}.is-open`)
  await window.waitFor('.cm-content:focus')
  await window.type('my')
  // The file changes on the server behind the editor, so the save that follows meets a newer text
  // and has to ask.
  writeFileSync(remote('new/name'), 'an agent wrote')
  await window.press('Control+KeyS')
  // Nine letters at 100 ms each span about three round trips, so the question comes up in the
  // middle of the typing. None of the letters may be lost to it.
  for (const letter of ' own text') {
    await window.type(letter)
    await sleep(100)
  }
  await window.click('dialog button', 'Save')
  await window.waitForGone('dialog')
  // The answer to the question need not cover what was typed after the first save, so a second one
  // follows.
  await window.press('Control+KeyS')
  await expect.poll(() => textOf(remote('new/name'))).toBe('my own text')
  await window.waitForGone('.unsaved-mark')
  // The second rename starts without waiting for the first to reach the server. The file 'both'
  // comes from the terminal test above.
  for (const name of ['words', 'both']) {
    await window.click(row(name))
    await window.press('F2')
    await window.type(`${name}2\n`)
  }
  await expect.poll(() => existsSync(remote('words2')) && existsSync(remote('both2'))).toBe(true)
  host.line.roundTripMs = 0
  await window.click(row('notes.txt'))
  await window.waitFor('.view-tab.is-active', 'notes.txt')
})

test('a remote file is saved under a chosen name, and opens as a copy whose edits are kept', async () => {
  await window.click(row('notes.txt'))
  await window.click('.document-toolbar [aria-label="Download"]')
  await window.waitFor('.path-chooser button', 'Cancel')
  await window.press('Control+KeyA')
  // Downloads already has a file of this name, which leads to the question whether to replace it.
  // Escape has to leave that file as it was.
  await window.type('two\n')
  await window.waitFor('button', 'Replace')
  await window.press('Escape')
  await window.click('.path-chooser header .field')
  await window.type('/..')
  await window.click('.path-list + .field')
  await window.press('Control+KeyA')
  await window.type('saved\n')
  await window.waitFor('.file-transfer', 'Downloaded notes.txt')
  expect([textOf(local('two')), textOf(local('../saved'))]).toEqual(['2', 'remote'])

  await window.click('.document-toolbar [aria-label="Open in Default App"]')
  await expect.poll(() => app.opened().at(-1)).toMatch(/Cache\/opened-files\/\w{64}\/notes.txt$/)
  const copy = app.opened().at(-1)!
  writeFileSync(copy, 'edited')
  // Sets the time of the edit a second ahead, so that it differs from that of the copy however
  // fast the test runs.
  utimesSync(copy, new Date(), new Date(Date.now() + 1000))
  await window.evaluate('quilfen.clearOpenedFileCache()')
  await window.waitFor('.system-toast', local('notes.txt'))
  // Clearing the cache removes the copy, but an edited one is first kept in Downloads.
  expect([existsSync(copy), textOf(local('notes.txt'))]).toEqual([false, 'edited'])
})

test('remote files are copied when they are dragged out, for a second drag', async () => {
  // Nothing takes it there.
  await window.drag(row('notes.txt'), '.quota-indicator')
  // So quickly that the drag begins only outside.
  expect(await window.dragOut(row('notes.txt'), [])).toEqual([])
  await window.waitFor('.system-toast', 'Ready to drag')
  const notices = await window.evaluate<string[]>(
    `Array.from(document.querySelectorAll('.system-toast.is-info'), notice => notice.textContent)`,
  )
  // Two drags were begun, yet the user is told once.
  expect(notices).toHaveLength(1)
  const [copy, ...others] = await window.dragOut(row('notes.txt'))
  expect([textOf(copy!), others]).toEqual(['remote', []])

  // The copy made for dragging is now out of date. The row of the second file shows that the
  // window has caught up with the folder, and the next drag must hand out nothing old.
  writeFileSync(remote('notes.txt'), 'changed since')
  writeFileSync(remote('later'), '')
  await window.waitFor(row('later'))
  expect(await window.dragOut(row('notes.txt'))).toEqual([])

  // The link leads out of the folder that is dragged, so it is left out and counted.
  symlinkSync('../notes.txt', remote('new/out'))
  await window.dragOut(row('new'), [])
  await window.waitFor('.file-transfer', '1 item was not downloaded')
})

test.each(['png', 'jpeg'])('a %s image comes out of the clipboard with the same pixels', async format => {
  // The 1024 values are 16 × 16 pixels of four. Every fourth is 255, which makes them opaque; the
  // others vary, as 8 × 37 = 296 gives 40. JPEG loses detail, so the comparison is with the image
  // as drawn after decoding, not with these values.
  const [shown, pasted] = await window.evaluate<number[][]>(`(async () => {
    const canvas = new OffscreenCanvas(16, 16)
    const context = canvas.getContext('2d')
    const values = Uint8ClampedArray.from({ length: 1024 }, (_, at) => (at % 4 === 3 ? 255 : (at * 37) % 256))
    context.putImageData(new ImageData(values, 16), 0, 0)
    const image = await canvas.convertToBlob({ type: 'image/${format}' })
    context.drawImage(await createImageBitmap(image), 0, 0)
    await quilfen.writeClipboardImage(await image.bytes())
    const [item] = await navigator.clipboard.read()
    return [[...context.getImageData(0, 0, 16, 16).data], [...(await (await item.getType('image/png')).bytes())]]
  })()`)
  expect([...PNG.sync.read(Buffer.from(pasted!)).data]).toEqual(shown)
})

test('quitting during a download leaves nothing, and a crash nothing after the next start', async () => {
  host.line.bitsPerSecond = 20e6
  const before = readdirSync(local(''))
  await downloadLarge()
  await window.press('Control+KeyQ')
  // The second window is the one that asks about the running transfers.
  const [, question] = await app.windows(2)
  await question!.waitFor('.question', 'File transfers that are under way will be canceled.')
  window = await app.restart()
  expect(readdirSync(local(''))).toEqual(before)
  await window.waitFor(row('in'))

  await downloadLarge()
  app.kill()
  // The old browser processes have to be gone before the app starts on the same home again.
  await expect.poll(() => chromiumProcesses(app.home)).toEqual([])
  await app.start()
  window = await app.mainWindow()
  // A killed app cannot tidy up, so the partial file goes some time after the next start.
  await expect.poll(() => readdirSync(local(''))).toEqual(before)
  await window.waitFor(row('in'))
})

test('an upload whose connection breaks says so until it is dismissed, and leaves nothing', async () => {
  host.line.bitsPerSecond = 20e6
  await choose('in', 'Upload')
  await window.click('.path-chooser header .field')
  await window.type('/Downloads/huge\n')
  await window.waitFor('.path[aria-selected="true"]', 'huge')
  await window.click('.path-chooser button', 'Upload')
  // The folder was empty, so one entry means that the upload has begun to write. Cutting the line
  // sooner would test nothing.
  await expect.poll(() => readdirSync(remote('in'))).toHaveLength(1)
  host.line.bitsPerSecond = Number.POSITIVE_INFINITY
  host.cut()
  await window.waitFor('.file-transfer', 'The remote connection closed during upload.')
  await expect.poll(() => readdirSync(remote('in'))).toEqual([])
  // The card moves whenever a toast below it goes.
  await window.evaluate(`document.querySelector('[aria-label="Dismiss failed transfer for huge"]').click()`)
  await window.waitForGone('.file-transfer', 'Upload failed')
})
