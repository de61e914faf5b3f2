/*
 * Checks the questions, the path chooser and the menus that the shell draws itself. One
 * application and its main window are shared, so a test has to close what it opens. A test starts
 * a call without awaiting it, because the answer comes only after the dialog has been used, then
 * works the dialog by keys and clicks and awaits the answer at the end. Questions answer with the
 * index of a button, menus with the index of an item or null, and the chooser with a list of
 * paths.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { LOOKS_UP_AFTER_MS } from '../../src/domain/typing-pause'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { call, launchTestApp } from './test-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchTestApp()
  window = await app.mainWindow()
})

/**
 * enter and escape are indexes into buttons: Enter gives 1, 'Cancel', and Escape gives 2, 'Later'.
 * The tags in the detail have to show up as plain text.
 */
const QUESTION = {
  tone: 'warning',
  message: 'Quit?',
  detail: 'Line one.\nLine <b>two</b>.',
  buttons: ['Quit', 'Cancel', 'Later'],
  enter: 1,
  escape: 2,
}

test.each([
  ['Enter', 1],
  ['Escape', 2],
  ['Shift+Tab', 0],
])('%s in a question gives button %i', async (key, button) => {
  const answer = call(window, 'questionHere', QUESTION)
  await window.waitFor('.question p', 'Line <b>two</b>.')
  await window.press(key)
  // Shift+Tab moves from the button for Enter, index 1, back to index 0, and chooses nothing by
  // itself; Enter then presses 'Quit'.
  if (key.endsWith('Tab')) await window.press('Enter')
  expect(await answer).toBe(button)
  await window.waitForGone('.question')
})

test('a question stays over a reload, and keeps its keys from the page', async () => {
  // The listener sits in the capture phase of the page and would put a key that reached it into
  // the title. The title is read before the reload, which removes the listener.
  await window.evaluate(`addEventListener('keydown', event => { document.title = event.key }, true)`)
  // The reload takes away the page that waits for the answer, so its call may fail; the catch
  // keeps this from failing the test.
  const asked = call(window, 'questionHere', QUESTION).catch(() => 'the page that waited has gone')
  await window.waitFor('.question')
  // Keys that are typed again seem to come from the page's first moment.
  await window.waitUntil(`performance.now() > ${LOOKS_UP_AFTER_MS}`)
  // Enter would normally give button 1, but right after a letter it must not answer. That the
  // question is still open shows below, where its 'Quit' button is clicked after the reload.
  for (const type of ['type', 'typeAgain'] as const) {
    await window[type]('x')
    // It ends a word that was begun before the question came.
    await window.press('Enter')
  }
  expect(await window.evaluate('document.title')).toBe('Shell test')
  await window.evaluate('location.reload()')
  await asked
  await window.click('.question button', 'Quit')
  await window.waitForGone('.question')
})

test('two questions are answered one after the other, and the page then has its keyboard again', async () => {
  await window.click('#field')
  const first = call(window, 'questionHere', QUESTION)
  await window.waitFor('.question')
  // The later question lies over the earlier one and gets the first Enter, so second is answered
  // before first. The click on the field at the start gives the page a focus that can be returned
  // at the end.
  const second = call(window, 'questionHere', { ...QUESTION, message: 'Really?' })
  await window.waitFor('.question', 'Really?')
  await window.press('Enter')
  expect(await second).toBe(1)
  await window.press('Enter')
  expect(await first).toBe(1)
  await window.waitFor('#field:focus')
})

test('a question that belongs to no window has one of its own', async () => {
  const answer = call(window, 'question', QUESTION)
  const [, own] = await app.windows(2)
  await own!.click('.question button', 'Quit')
  expect(await answer).toBe(0)
  await expect.poll(() => app.windows()).toHaveLength(1)

  // Closing the question's own window counts as Escape, hence index 2.
  const closed = call(window, 'question', QUESTION)
  const [, other] = await app.windows(2)
  await other!.waitFor('.question')
  await other!.pressCloseButton()
  expect(await closed).toBe(2)
})

test('files and folders are chosen together, and a folder can be made', async () => {
  const folder = join(app.home, 'projects')
  mkdirSync(join(folder, 'beta'), { recursive: true })
  mkdirSync(join(folder, 'gala'))
  writeFileSync(join(folder, 'alpha.txt'), '')
  const choice = { title: 'Open', button: 'Open', from: folder, take: 'any', several: true }
  const chosen = call(window, 'choose', choice)
  await window.click('.path-chooser button', 'New Folder')
  // The line break confirms the name of the new folder.
  await window.type('gamma\n')
  await window.waitFor('.path', 'gamma')
  await window.click('.path', 'alpha.txt')
  // Folders stand before files, so the list reads beta, gala, gamma, alpha.txt, and one step up
  // from alpha.txt leads to gamma.
  await window.press('ArrowUp')
  await window.click('.path-chooser .is-primary')
  expect(await chosen).toEqual([join(folder, 'gamma')])

  const typed = call(window, 'choose', choice)
  await window.waitFor('.path-chooser')
  // 'ga' would fit gala as well; the third letter decides for gamma.
  await window.type('gam')
  await window.click('.path-chooser .is-primary')
  expect(await typed).toEqual([join(folder, 'gamma')])

  const all = call(window, 'choose', choice)
  await window.waitFor('.path-chooser')
  await window.press('Meta+KeyA')
  await window.click('.path-chooser .is-primary')
  expect(await all).toEqual(['beta', 'gala', 'gamma', 'alpha.txt'].map(name => join(folder, name)))

  const cancelled = call(window, 'choose', choice)
  await window.waitFor('.path-chooser')
  await window.press('Escape')
  expect(await cancelled).toEqual([])
})

test('the button takes what has been typed, and nothing when that leads nowhere', async () => {
  const folder = join(app.home, 'typed')
  mkdirSync(join(folder, 'other'), { recursive: true })
  writeFileSync(join(folder, 'other/taken'), '')
  const choice = { title: 'Choose', button: 'Choose', from: folder, take: 'folder' }
  const confirm = () => window.click('.path-chooser .is-primary')
  // Adds to the path that the field already holds instead of replacing it, so '/othe' followed by
  // 'r' makes '/other' below the starting folder.
  const typeOn = async (text: string) => {
    await window.click('.path-chooser header .field')
    // A long path reaches below the pointer.
    await window.press('End')
    await window.type(text)
  }
  const chosen = call(window, 'choose', choice)
  await typeOn('/othe')
  await confirm()
  await window.waitFor('header .field[aria-invalid="true"]')
  await typeOn('r')
  await window.click('.path-chooser button', 'New Folder')
  await window.waitFor('.path-list .field:focus')
  // A file of this name exists in the folder, so the name is refused. Typing on makes it
  // 'taken/../new', which leads to 'new' beside the file.
  await window.type('taken')
  await confirm()
  await window.waitFor('.path-list .field[aria-invalid="true"]')
  await window.click('.path-list .field')
  await window.type('/../new')
  await confirm()
  expect(await chosen).toEqual([join(folder, 'other/new')])

  const file = call(window, 'choose', { ...choice, take: 'files' })
  // When files are wanted, confirming a folder opens it and shows what it holds, and the chooser
  // stays. The second confirmation, with '/taken' added, gives the file.
  await typeOn('/other')
  await confirm()
  await window.waitFor('.path', 'taken')
  await typeOn('/taken')
  await confirm()
  expect(await file).toEqual([join(folder, 'other/taken')])
})

test('a menu opens at the pointer and gives the index of its item', async () => {
  await window.rightClick('#field')
  const chosen = call(window, 'popUp', 'One', 'Two')
  await window.waitFor('.menu')
  // Nothing is selected when the menu opens, so ArrowUp goes to the last item, index 1.
  await window.press('ArrowUp')
  await window.press('Enter')
  expect(await chosen).toBe(1)
  const closed = call(window, 'popUp', 'One')
  await window.waitFor('.menu')
  await window.press('Escape')
  expect(await closed).toBeNull()
})
