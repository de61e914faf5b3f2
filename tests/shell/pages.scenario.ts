/*
 * Checks what a page and its frames may do outside themselves: open addresses, navigate, use
 * devices, read file paths and the clipboard, and follow the colour scheme and scale. One
 * application and window are shared, and the order matters: the frame added in the second test is
 * used again by the tests on permissions and on the clipboard. Tests act in the page and then look
 * at app.opened(), the list of windows or the page's own state.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { call, launchTestApp } from './test-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  // Chromium then has a made-up microphone and camera, so a refusal below comes from the
  // permission and not from missing hardware.
  app = await launchTestApp({ chromiumFlags: ['--use-fake-device-for-media-stream'] })
  window = await app.mainWindow()
})

test('a page opens web addresses in the browser of the user, and stays where it is', async () => {
  for (const [address, target] of [
    ['https://example.org/link', ''],
    ['https://example.org/new', '_blank'],
    ['mailto:a@example.org', ''],
    ['mailto:b@example.org', '_blank'],
    ['/index.html?other', ''],
  ]) {
    await window.evaluate(`{
      document.querySelector('a')?.remove()
      const link = document.createElement('a')
      Object.assign(link, { href: '${address}', target: '${target}', textContent: 'link' })
      document.body.append(link)
    }`)
    await window.click('a')
  }
  // Three more attempts in a script: a web address, which has to be opened, a local file, which
  // must not be, and a navigation of the page itself, which must have no effect.
  await window.evaluate(
    `open('https://example.org/script'); open('file:///etc/passwd'); location.href = '/?gone'`,
  )
  await expect.poll(() => app.opened()).toContain('https://example.org/script')
  // The exact list also proves that the two mail addresses, the file and the page's own address
  // were not handed to the browser.
  expect(app.opened()).toEqual([
    'https://example.org/link',
    'https://example.org/new',
    'https://example.org/script',
  ])
  expect(await window.evaluate('location.search')).toBe('')
  expect(await app.windows()).toHaveLength(1)
})

test('frames cannot leave for the web', async () => {
  await window.evaluate(`new Promise(resolve => {
    const frame = document.createElement('iframe')
    frame.sandbox = 'allow-scripts allow-popups'
    frame.srcdoc = '<a href="http://example.org/">link</a>'
    frame.onload = resolve
    document.body.append(frame)
  })`)
  const frame = await app.frame()
  await frame.evaluate(`document.querySelector('a').click()`)
  await frame.evaluate(`open('https://example.org/'); location.href = 'https://example.org/'`)
  // Nothing reports a navigation that does not happen, so the frame gets 200 ms in which it could
  // leave.
  await frame.evaluate('new Promise(done => setTimeout(done, 200))')
  expect(await frame.evaluate('location.href')).toBe('about:srcdoc')
  expect(await app.windows()).toHaveLength(1)
})

test('a page may record sound, but neither film nor locate, and a frame may do nothing', async () => {
  // The same script runs in the page and in the frame. Each request becomes a word, so a refusal
  // does not reject the whole Promise.all.
  const outcomes = `Promise.all([
    navigator.mediaDevices.getUserMedia({ audio: true }),
    navigator.mediaDevices.getUserMedia({ video: true }),
    new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject)),
  ].map(request => request.then(() => 'granted', () => 'refused')))`
  expect(await window.evaluate(outcomes)).toEqual(['granted', 'refused', 'refused'])
  const frame = await app.frame()
  expect(await frame.evaluate(outcomes)).toEqual(['refused', 'refused', 'refused'])
})

test('a dropped file has its path, and one made by the page has none', async () => {
  const path = join(app.home, 'ä b.txt')
  writeFileSync(path, '')
  // Without preventDefault in dragover, the browser would not let the field receive a drop. The
  // name with an umlaut and a space shows that the path comes through undamaged.
  await window.evaluate(`field.ondragover = event => event.preventDefault()
    field.ondrop = event => { event.preventDefault(); globalThis.dropped = event.dataTransfer.files[0] }`)
  await window.dropFiles('#field', [path])
  expect(await window.evaluate('pageShell.pathOf(dropped)')).toBe(path)
  expect(await window.evaluate(`pageShell.pathOf(new File([], 'made'))`)).toBe('')
})

test('the core reaches the clipboard while a frame has the keyboard', async () => {
  await window.click('iframe')
  await call(window, 'writeText', 'text for all')
  // The frame still has the focus after the write, so the core did not have to take it away to
  // reach the clipboard.
  expect(await window.evaluate('document.activeElement.localName')).toBe('iframe')
  expect(await window.clipboardText()).toBe('text for all')
})

test('the colour scheme and the scale reach the page at once', async () => {
  await call(window, 'scheme', 'dark')
  await window.waitUntil(`matchMedia('(prefers-color-scheme: dark)').matches`)
  await call(window, 'scale', 1.5)
  await window.waitUntil('document.documentElement.style.zoom === "1.5"')
  const strip = `document.querySelector('shell-front').shadowRoot.querySelector('.top-strip')`
  // At a scale of 1.5, a height of 42 stands for 28 unscaled pixels.
  expect(await window.evaluate(`${strip}.getBoundingClientRect().height`)).toBe(42)
})
