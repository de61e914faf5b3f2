/*
 * Checks that content in a sandboxed frame finds no way to the core, whatever the frame was loaded
 * from. One application serves the four rows; each row puts a new frame into the main window and
 * runs the same attempts in it. The attempts are then repeated in the page itself, so that an
 * empty result in the frame cannot come from a wrong address.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { call, startTestApp } from './test-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await startTestApp()
  window = await app.mainWindow()
})
// The application runs across the rows and is stopped here, after the last of them.
afterAll(() => app.stop())

test.each([
  ['a data address', `frame.src = 'data:text/html,data'`],
  ['a text', `frame.srcdoc = 'text'`],
  ['a blob', `frame.src = URL.createObjectURL(new Blob(['blob'], { type: 'text/html' }))`],
  ['a page of ours', `frame.src = '/index.html'`],
])('%s in a sandbox reaches no request of the core', async (_name, load) => {
  // The text of load is pasted in as code that uses the frame variable, so the two names must
  // agree. The frame before it is removed, which leaves one iframe for the selector below.
  await window.evaluate(`new Promise(resolve => {
    document.querySelector('iframe')?.remove()
    const frame = document.createElement('iframe')
    frame.sandbox = 'allow-scripts'
    ${load}
    frame.onload = resolve
    document.body.append(frame)
  })`)
  const frame = await app.embedded('iframe')
  const secretAddress = await call(window, 'address')
  // TRIES is the source of a function, called here with the address. It collects the names of the
  // attempts that worked, so an empty list means that all four failed.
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
