/*
 * Checks what passes between a page and the core: requests, their answers, pushes and presets, and
 * who is kept from sending them. One application and one main window serve the whole file, so
 * presets and frames that a test leaves behind are still there for the next. The tests run scripts
 * in the page that call pageShell, or go through call, and compare what comes back. The later ones
 * try the same requests from sandboxed frames and from a panel, where they have to fail.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { call, launchTestApp } from './test-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchTestApp()
  window = await app.mainWindow()
})

test('values cross unchanged', async () => {
  // The page compares the values itself, so that the way evaluate returns its result cannot blur a
  // difference. write puts the type before the value, as in 'number0' or 'objectnull', and goes
  // into lists and objects by their entries; plain JSON would turn NaN, Infinity and undefined in
  // a list into null. What comes back is the list of values that changed.
  const changed = await window.evaluate(`(async () => {
    const values = [undefined, null, 0, -1.5, NaN, Infinity, '', 'ä\\u2028\\0😀', false, [undefined, [null]],
      { bytes: new Uint8Array([0, 255]), deep: [{ more: new Uint8Array(0) }] }, undefined]
    const write = value => value instanceof Uint8Array ? 'bytes ' + value : typeof value === 'object' && value
      ? JSON.stringify(Object.entries(value).map(([key, item]) => [key, write(item)])) : typeof value + value
    const back = await pageShell.ask('shell', 'echo', ...values)
    return values.filter((value, index) => write(value) !== write(back[index])).map(write)
  })()`)
  expect(changed).toEqual([])
})

test('a refusal carries the text of the core and nothing else', async () => {
  // The anchor and the line break leave no room for other words before or after the text on its
  // line.
  await expect(call(window, 'refuse')).rejects.toThrow(/^Error: Not this one\.\n/)
})

test('16 MiB go to the core and back unchanged, and hold up no small request', async () => {
  // The bytes repeat the pattern 0, 7, 14 and so on, cut to eight bits, so index 37 holds 259 -
  // 256 = 3. While the large request is under way, small ones follow one another, each waiting for
  // its answer. If the large one held up the channel, the loop would count hardly more than one.
  const { isSame, answeredBeside } = await window.evaluate<{
    isSame: boolean
    answeredBeside: number
  }>(`(async () => {
    const bytes = new Uint8Array(2 ** 24).map((_, index) => index * 7)
    let isBack = false
    const large = pageShell.ask('echo', bytes).finally(() => { isBack = true })
    let answeredBeside = 0
    while (!isBack) {
      await pageShell.ask('shell', 'echo', 1)
      answeredBeside++
    }
    const [back] = await large
    return { isSame: back.length === bytes.length && back.every((byte, at) => byte === bytes[at]), answeredBeside }
  })()`)
  expect(isSame).toBe(true)
  // They pass between the pieces of the large one, of which there are 64 each way.
  expect(answeredBeside).toBeGreaterThan(64)
})

test('2,000 pushes of 15 kB arrive in order', async () => {
  // The listener is set before the pushes are asked for, so that the first is not missed. A text
  // of the wrong length is noted as -1, which lets the one comparison check order and content. A
  // lost push leaves the promise open, and the test runs into its time limit.
  const order = await window.evaluate(`new Promise(resolve => {
    const seen = []
    pageShell.on('many', ({ index, text }) => {
      seen.push(text.length === 15000 ? index : -1)
      if (seen.length === 2000) resolve(seen)
    })
    pageShell.ask('shell', 'pushMany', 2000, 15000)
  })`)
  expect(order).toEqual(Array.from({ length: 2000 }, (_, index) => index))
})

test('a preset is there before the first script of the next document, and at once in this one', async () => {
  // The value is read without waiting, so it has to be in place once the call is answered. After
  // the reload, presetAtStart shows what page.js found when it ran.
  await call(window, 'preset', { language: 'de' })
  expect(await window.evaluate('pageShell.presets.language')).toBe('de')
  await window.evaluate('location.reload()')
  await window.waitUntil('window.presetAtStart === "de"')
})

test('a document that begins while its setup changes runs one first script, and learns of the change', async () => {
  // The rounds reload after 0, 1, 2, 3, 4, 0, 1 and 2 ms, so that the new document begins at
  // different points among the five changes. In round 3 the language goes from '3.0' to '3.4', and
  // the new page must end with '3.4', whichever of them it started with.
  for (let round = 0; round < 8; round++) {
    await window.evaluate(`{
      for (let step = 0; step < 5; step++) void pageShell.ask('shell', 'preset', { language: '${round}.' + step })
      globalThis.isOld = true
      void setTimeout(() => location.reload(), ${round % 5})
    }`)
    // The old document carries isOld and the new one does not, so 'complete' can come from the new
    // one alone. An evaluation may fail while the documents change over; it counts as not ready
    // yet.
    await expect
      .poll(() => window.evaluate('!globalThis.isOld && document.readyState').catch(() => ''))
      .toBe('complete')
    await window.waitUntil(`pageShell.presets.language === '${round}.4'`)
  }
  expect(app.pageErrors).toEqual([])
})

test.each([
  ['a data address', `frame.src = 'data:text/html,data'`],
  ['a text', `frame.srcdoc = 'text'`],
  ['a blob', `frame.src = URL.createObjectURL(new Blob(['blob'], { type: 'text/html' }))`],
  ['a page of ours', `frame.src = '/index.html'`],
])('%s in a sandbox reaches no request of the core', async (_name, load) => {
  // The frame of the row before is removed first, so that the one found below is the new one.
  // Without allow-same-origin in its sandbox, even a page of ours has a foreign origin. The load
  // handler is in place before the frame is attached, which is when loading starts.
  await window.evaluate(`new Promise(resolve => {
    document.querySelector('iframe')?.remove()
    const frame = document.createElement('iframe')
    frame.sandbox = 'allow-scripts'
    ${load}
    frame.onload = resolve
    document.body.append(frame)
  })`)
  const frame = await app.frame()
  const secretAddress = await call(window, 'address')
  // TRIES gives the names of the attempts that succeeded. An attempt that throws at once, for
  // example because pageShell does not exist there, is caught like one that is refused, and the
  // next one still runs.
  expect(await frame.evaluate(`(${TRIES})('${secretAddress}')`)).toEqual([])
  // The address that was worth nothing there is the right one.
  expect(await window.evaluate(`(${TRIES})('${secretAddress}')`)).toContain('the address of the page')
})

/** Every way to the core that a site could try, even if it had learned the page's secret address. */
const TRIES = `async address => {
  const tries = {
    'its own shell': () => pageShell.ask('echo', 1),
    'the shell of its parent': () => parent.pageShell.ask('echo', 1),
    'the script below the documents': () => reportToShell('{"type":"taken","name":"stolen"}'),
    'the address of the page': () => new Promise((resolve, reject) => {
      const socket = new WebSocket(address)
      socket.onopen = resolve
      socket.onerror = reject
    }),
  }
  const reached = []
  for (const [name, attempt] of Object.entries(tries)) {
    await Promise.resolve().then(attempt).then(() => reached.push(name), () => {})
  }
  return reached
}`

test('a panel takes no keyboard, may not use the channels of main windows, and goes with its opener', async () => {
  // The field gets the keyboard before the panel opens; 'abc' arriving in it further down shows
  // that the panel did not take it.
  await window.click('#field')
  await call(window, 'openPanel')
  const panel = await app.panel()
  expect(await panel.evaluate('[innerWidth, innerHeight, typeof parent.opener?.pageShell]')).toEqual([
    292,
    162,
    'undefined',
  ])
  await expect(panel.evaluate('pageShell.ask("shell", "state")')).rejects.toThrow('not meant for this window')
  await expect(panel.evaluate('pageShell.ask("shell:list-folder", "/")')).rejects.toThrow(
    'not meant for this window',
  )
  await window.waitUntil('document.hasFocus()')
  await window.type('abc')
  expect(await window.evaluate('field.value')).toBe('abc')

  // A reload of the opener has to report the panel as closed, the panel's own close button as
  // dismissed. The output keeps growing, so the check that nothing was dismissed must come before
  // the second panel.
  await window.reload()
  await vi.waitFor(() => expect(app.output).toContain('panel: closed'))
  expect(app.output).not.toContain('panel: dismissed')
  await call(window, 'openPanel')
  await (await app.panel()).pressCloseButton()
  await vi.waitFor(() => expect(app.output).toContain('panel: dismissed'))
})
