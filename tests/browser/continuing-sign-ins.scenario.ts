/*
 * Runs two applications against one small site and follows a sign-in as its profile passes between
 * them: `near` runs in the machine's own home, `far` is connected to that machine over SSH. The
 * server hands out cookies, `SIGN_IN` adds a name to localStorage and a blob to IndexedDB, and
 * `expectSignedIn` reads all three back in whichever application has the page. The tests share
 * this state and need their order: the first turns the continuation on and the last turns it off,
 * while the stored name goes from Anna to Ben to Eve.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type DrivenApp, startApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { restoreInstallation } from '../driver/installed-pages'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { launchApp } from '../launch-app'
import { type SSHHost, startSSHHost } from '../remote/ssh-host'
import { showServer, withServers } from '../remote/with-servers'
import { openLocalTunnel } from '../shell/local-tunnel'

/**
 * Three kinds of cookie: one for the session, one with a lifetime, and one for the whole domain
 * that no script can read. Because of the last, the page shows the `Cookie` header that the server
 * got.
 */
const COOKIES = ['session=1', 'lasting=2; Max-Age=9999', 'wide=3; Domain=shop.test; HttpOnly; SameSite=Lax']
const server = createServer(({ url, headers }, response) => {
  response.setHeader('content-type', 'text/html')
  if (url?.endsWith('/in')) response.setHeader('set-cookie', COOKIES)
  // Sorted, the text does not depend on the order in which the cookies are sent. A request without
  // cookies gets the word "undefined", which can never equal `WELCOME`.
  response.end(`<title>Shop</title>${headers.cookie?.split('; ').sort().join('; ')}`)
})
/**
 * Resolves only when the transaction is complete, so that a caller who has awaited it knows that
 * the blob is stored.
 */
const SIGN_IN = `new Promise(resolve => {
  localStorage.user = 'Anna'
  const opening = indexedDB.open('shop', 1)
  opening.onupgradeneeded = () => opening.result.createObjectStore('keys')
  opening.onsuccess = () => {
    const writing = opening.result.transaction('keys', 'readwrite')
    writing.objectStore('keys').put(new Blob(['of Anna']), 'key')
    writing.oncomplete = resolve
  }
})`
/**
 * A database that exists at version 1 opens without an upgrade. An upgrade here therefore means
 * that the data did not come along, and it rejects instead of reading from a new, empty database.
 */
const SIGNED_IN = `new Promise((resolve, reject) => {
  const opening = indexedDB.open('shop', 1)
  opening.onupgradeneeded = () => reject(new Error('The database is not there.'))
  opening.onsuccess = () => {
    const reading = opening.result.transaction('keys').objectStore('keys').get('key')
    reading.onsuccess = async () => resolve([localStorage.user, await reading.result.text(), document.body.innerText])
  }
})`

const CONTINUATION = '[data-setting-id="browser.profile-continuation"] input'
/** What the site says to whom it knows. */
const WELCOME = 'lasting=2; session=1; wide=3'

let host: SSHHost
let bus: PrivateBus
/** The way to the site, whatever its name. */
let tunnel: Awaited<ReturnType<typeof openLocalTunnel>>
/** The machine itself, and a computer that is connected to it. */
let near: DrivenApp
let far: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  tunnel = await openLocalTunnel((server.address() as AddressInfo).port)
  ;[host, bus] = await Promise.all([startSSHHost(), startPrivateBus()])
  // The service and `near` both get the environment of this bus, so the bus and its keyring have
  // to be there before either is started.
  await bus.startKeyring()
  host.installService(bus.environment)
  const variables = { ALL_PROXY: `socks5://127.0.0.1:${tunnel.port}` }
  ;[near, far] = await Promise.all([
    startApp({
      home: host.home,
      variables: { ...variables, ...bus.environment },
      prepare: restoreInstallation,
    }),
    launchApp(withServers([host], { variables })),
  ])
  await Promise.all([
    connectedWindow(far),
    near.mainWindow().then(async opened => {
      // `find` and `changeContinuation` work in this window, which is that of `near`. The window
      // of `far` is fetched by the test that needs it.
      window = opened
      await window.waitFor('dialog')
      await window.press('Enter')
      await window.waitFor('.connection-dot.connected')
    }),
  ])
})
afterAll(async () => {
  tunnel.close()
  server.close()
  // Its home is the host's.
  await near.stop()
  await host.stop()
  await bus.stop()
})

/**
 * Enter takes the active result, whichever it is, so the expected one must be active first. Typing
 * before the input has the focus would lose letters.
 */
async function find(words: string, result: string): Promise<void> {
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette input:focus')
  await window.type(words)
  await window.waitFor('.search-result.is-active', result)
  await window.press('Enter')
}

async function siteOf(app: DrivenApp): Promise<DrivenWindow> {
  // `embedded` rejects as long as there is no such page; that becomes `undefined` here, and the
  // poll goes on. The title is then awaited, so that no script runs in a document that is still
  // empty.
  await expect.poll(() => app.embedded('webview', 'shop.test').catch(() => undefined)).toBeDefined()
  const site = await app.embedded('webview', 'shop.test')
  await site.waitUntil('document.title === "Shop"')
  return site
}

/**
 * The blob says "of Anna" whoever the user is, since later tests change the name in localStorage
 * only: for Ben the result is "Ben", "of Anna" and the three cookies.
 */
const expectSignedIn = async (app: DrivenApp, user = 'Anna') =>
  expect(await (await siteOf(app)).evaluate(SIGNED_IN)).toEqual([user, 'of Anna', WELCOME])

/**
 * Switches to the other state, whichever that is, and confirms the question that follows. The
 * settings stay open, so that the caller can check the result before leaving them.
 */
async function changeContinuation(): Promise<void> {
  await find('continue sign-ins', 'Continue sign-ins')
  await window.waitFor(CONTINUATION)
  // The settings are still scrolling to it.
  await window.evaluate(`document.querySelector('${CONTINUATION}').focus()`)
  await window.press('Space')
  await window.click('dialog button', 'OK')
}

test('one computer at a time has the profile, and another can take it with what its sites have just stored', async () => {
  await changeContinuation()
  await window.waitFor(`${CONTINUATION}:checked`)
  await window.press('Escape')
  await find('http://shop.test/in', 'shop.test')
  await (await siteOf(near)).evaluate(SIGN_IN)

  const other = await far.mainWindow()
  await showServer(other)
  // Whatever the machine says, it gets nothing from another computer without a word of the user there.
  await other.waitFor('.profile-access', 'Only turn this on for machines whose SSH access you control.')
  await other.click('.profile-access .button')
  await other.waitFor('.profile-access', 'is in use on')
  // This click takes the profile over: `far` then has the site with its data, and the notice about
  // use elsewhere moves to the window of `near`.
  await other.click('.profile-access')
  await expectSignedIn(far)
  await window.waitFor('.profile-access', 'is in use on')
})

test('a sign-in of the last moment before the end goes on at another computer', async () => {
  // The application is told to end right after the write, without a wait between, so its ending
  // has to bring the new name to the machine. Code 0 shows that it ended in the regular way.
  await (await siteOf(far)).evaluate(`localStorage.user = 'Ben'`)
  far.process.kill('SIGINT')
  expect(await far.exited).toBe(0)
  await window.click('.profile-access')
  await expectSignedIn(near, 'Ben')
})

test('neither the end of the service nor that of the application loses a sign-in', async () => {
  const [service] = host.processes().filter(({ command }) => command.endsWith('quilfen-service.js run'))
  // It may be there for a moment only, and below what tells of the lost connection.
  await window.evaluate(`new MutationObserver(() => {
    globalThis.hasWaited ||= document.querySelector('.profile-access') !== null
  }).observe(document.body, { subtree: true, childList: true })`)
  // SIGKILL leaves the service no moment to store anything. The notice must have come, which
  // `hasWaited` remembers, and must have gone again before the page is used.
  process.kill(service!.pid, 'SIGKILL')
  await window.waitUntil('globalThis.hasWaited === true')
  await window.waitForGone('.profile-access')
  const site = await siteOf(near)
  await site.evaluate(`localStorage.user = 'Eve'`)
  near.kill()
  await near.exited

  await near.start()
  // The old window ended with the killed process, so later steps need the one of the new start.
  window = await near.mainWindow()
  await window.waitFor('.connection-dot.connected')
  await expectSignedIn(near, 'Eve')
})

test('a profile that no longer continues keeps its sign-ins on its own machine', async () => {
  await changeContinuation()
  await window.waitFor(`${CONTINUATION}:not(:checked)`)
  await window.press('Escape')
  await expectSignedIn(near, 'Eve')
})
