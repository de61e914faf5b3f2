/*
 * Drives the app with a web page embedded in it and checks what that page may do, what the app
 * reports about its connection, and how browser profiles keep cookies apart. Three local servers
 * supply the pages; the setup starts them, launches the app and opens one view, which the tests
 * then question through the window or through the page itself. The view, its grants and its
 * address are shared, so order counts: the permission tests need the page at its first address,
 * the connection test leads it away, and the profile test destroys it and opens another.
 */
import { createServer } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo, Server } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { BrowserPermission, BrowserSiteInfo } from '../../src/domain/browser/site-info'
import { makeLoopbackCertificate } from '../../src/shell/window/loopback-certificate'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

/**
 * Page code kept as text, so that it can be written into the frame's script and also evaluated in
 * the site.
 */
const camera = 'navigator.mediaDevices.getUserMedia({ video: true })'
const certificate = makeLoopbackCertificate()
/**
 * The root gives a page with a frame in it, /plain a page without scripts, and any other path,
 * such as /frame, the script that asks for the camera.
 */
const server = createServer((request, response) => {
  response.setHeader('content-type', 'text/html')
  if (request.url === '/plain') {
    response.end('A page')
    return
  }
  if (request.url !== '/') {
    // The frame asks as soon as it loads. Its parent has another origin, so the outcome travels by
    // message, as 'granted' or the name of the error.
    response.end(`<script>
      const tell = outcome => parent.postMessage(outcome, '*')
      ${camera}.then(() => tell('granted'), error => tell(error.name))
    </script>`)
    return
  }
  response.end(`<script>ofFrame = new Promise(tell => addEventListener('message', event => tell(event.data)))</script>
    <iframe src="http://localhost:${request.socket.localPort}/frame" allow="camera"></iframe>`)
})
const secureServer = createSecureServer(certificate, (_request, response) =>
  response.writeHead(200, { 'content-type': 'text/html' }).end('A page<img src="/picture">'),
)
/** Nobody vouches for its certificate. */
const doubtfulServer = createSecureServer(makeLoopbackCertificate(), (_request, response) =>
  response.end('A page'),
)
const id = crypto.randomUUID()
let app: DrivenApp
let window: DrivenWindow
let url: string
let secureURL: string
let doubtfulURL: string

/**
 * Builds a call as text and evaluates it in the window: ask('setBrowserViewVisible', id, true)
 * becomes quilfen.setBrowserViewVisible("<id>",true). Arguments must therefore survive JSON.
 */
const ask = <Value>(member: string, ...words: unknown[]) =>
  window.evaluate<Value>(`quilfen.${member}(${words.map(word => JSON.stringify(word)).join()})`)
const siteInfo = () => ask<BrowserSiteInfo>('getBrowserSiteInfo', id)
const permission = async (name: BrowserPermission) =>
  (await siteInfo()).permissions.find(status => status.id === name)
/** Gives the user's word, and waits for the new document that comes of it. */
async function allow(name: BrowserPermission, isAllowed = true): Promise<void> {
  const site = await app.embedded('webview', url)
  // The mark lives on the global object of the present document and vanishes with it. Set after
  // the grant, it could land on the new document, and the wait below would never end.
  await site.evaluate('void (isEarlier = true)')
  expect(await ask('setBrowserSitePermission', id, url, name, isAllowed)).toBe(true)
  await site.waitUntil(`!globalThis.isEarlier && document.readyState === 'complete'`)
}

/** What becomes of a wish of the page. */
async function outcome(wish: string): Promise<unknown> {
  // A fulfilled wish is reduced to 'granted', so no stream or position has to leave the page. A
  // failed one gives the error's name or, where it has none, its code: { code: 1 } comes out as 1.
  const site = await app.embedded('webview', url)
  return site.evaluate(`(${wish}).then(() => 'granted', error => error.name || error.code)`)
}
const microphone = 'navigator.mediaDevices.getUserMedia({ audio: true })'
const both = 'navigator.mediaDevices.getUserMedia({ audio: true, video: true })'
/**
 * The error is rebuilt as a plain object with just its code, which outcome then returns. The
 * timeout bounds the wait for a position, and its code, 3, differs from that of a refusal, 1.
 */
const location = `new Promise((resolve, reject) =>
  navigator.geolocation.getCurrentPosition(resolve, error => reject({ code: error.code }), { timeout: 1000 }))`

beforeAll(async () => {
  // Port 0 lets the system choose a free port, so the addresses can be put together only after
  // listening has begun.
  for (const listener of [server, secureServer, doubtfulServer]) {
    await new Promise<void>(resolve => listener.listen(0, '127.0.0.1', resolve))
  }
  const placeOf = (listener: Server) => `127.0.0.1:${(listener.address() as AddressInfo).port}/`
  // Each address ends in a slash, so later tests can append a path directly, as in `${url}plain`.
  url = `http://${placeOf(server)}`
  secureURL = `https://${placeOf(secureServer)}`
  doubtfulURL = `https://${placeOf(doubtfulServer)}`
  // The fake device supplies camera and microphone without hardware. Certificate errors are
  // ignored for the key of the first certificate alone, so the other encrypted server still fails
  // the check.
  app = await launchApp({
    chromiumFlags: [
      '--use-fake-device-for-media-stream',
      `--ignore-certificate-errors-spki-list=${certificate.keyHash}`,
    ],
  })
  window = await connectedWindow(app)
  // The view is tied to an element by an anchor name containing its id. This one covers the same
  // rectangle as the box passed below; the two must be changed together.
  await window.evaluate(`{
    const pane = document.createElement('div')
    pane.style.cssText = 'position: fixed; left: 300px; top: 200px; width: 500px; height: 300px; anchor-name: --browser-${id}'
    document.documentElement.append(pane)
  }`)
  const box = { x: 300, y: 200, width: 500, height: 300 }
  const scope = { serviceId: crypto.randomUUID(), browserProfileId: null, local: true }
  await ask('createBrowserView', id, url, box, scope)
  await ask('setBrowserViewVisible', id, true)
  // The page may not be there yet when the calls above return, and the tests look it up at once.
  await vi.waitFor(() => app.embedded('webview', url))
})
afterAll(() => {
  server.close()
  secureServer.close()
  doubtfulServer.close()
})

test('a site has what the user has granted to it, and loses it with the grant', async () => {
  expect(await outcome(camera)).toBe('NotAllowedError')
  // The request just made is what sets requested, though it was refused. The microphone has not
  // been asked for yet and must be checked before outcome(microphone) runs.
  expect(await permission('camera')).toMatchObject({ requested: true, allowed: false })
  expect(await permission('microphone')).toMatchObject({ requested: false })

  await allow('camera')
  expect(await outcome(camera)).toBe('granted')
  // A grant covers one device: it does not reach the microphone, nor a request for both, nor the
  // frame of another origin, even though the markup allows that frame the camera.
  expect(await outcome(microphone)).toBe('NotAllowedError')
  expect(await outcome(both)).toBe('NotAllowedError')
  expect(await (await app.embedded('webview', url)).evaluate('ofFrame')).toBe('NotAllowedError')

  await allow('camera', false)
  expect(await outcome(camera)).toBe('NotAllowedError')

  await allow('microphone')
  expect(await outcome(microphone)).toBe('granted')
  // The camera was withdrawn above, so now it is the missing half of the request for both.
  expect(await outcome(both)).toBe('NotAllowedError')
})

test('what the window records goes on while sites use what they have', async () => {
  // The window itself records here, not the site. The track is kept as a global so that later
  // steps can read its state and stop it.
  await window.evaluate(`${microphone}.then(stream => { [track] = stream.getTracks() })`)
  await allow('location')
  expect(await outcome(location)).not.toBe('NotAllowedError')
  await allow('microphone', false)
  await allow('camera')
  const site = await app.embedded('webview', url)
  // The request is started but not awaited, since it is expected to hang while the window records.
  // Its callback runs later than the assignment of false, so isSeen turns true only on success.
  await site.evaluate(`void (wanted = ${camera}.then(() => isSeen = true), isSeen = false)`)
  // The race ends after 500 ms at the latest, so 'granted' here means just that the request was
  // not rejected meanwhile. That it is still pending is shown by isSeen on the next line.
  expect(await outcome(`Promise.race([wanted, new Promise(done => setTimeout(done, 500))])`)).toBe('granted')
  expect([await site.evaluate('isSeen'), await window.evaluate('track.readyState')]).toEqual([false, 'live'])
  await window.evaluate('track.stop()')
  // Once the window's track has stopped, the same waiting request goes through without being made
  // again.
  await site.waitUntil('isSeen')
})

test('a site may locate and notify its user, but never share the screen', async () => {
  // The code of a geolocation error for a denied permission. Other codes, such as that of a
  // timeout, are accepted below, because a machine may have no position to give.
  const REFUSED = 1
  await allow('location', false)
  expect(await outcome(location)).toBe(REFUSED)
  await allow('location')
  expect(await outcome(location)).not.toBe(REFUSED)
  const site = await app.embedded('webview', url)
  const state = (name: string) =>
    site.evaluate(`navigator.permissions.query({ name: '${name}' }).then(({ state }) => state)`)
  expect([await state('geolocation'), await permission('location')]).toEqual([
    'granted',
    expect.objectContaining({ requested: true }),
  ])
  // Programs of this computer may call each other.
  expect(await state('loopback-network')).toBe('granted')

  await allow('notifications')
  // Settles on the show event, so that 'granted' stands for a notification that appeared and not
  // merely for an object that was constructed.
  const shown = `new Promise((resolve, reject) => {
    const notification = new Notification('Hello')
    notification.onshow = resolve
    notification.onerror = reject
  })`
  expect(await outcome(shown)).toBe('granted')
  // Called directly because allow expects true and a new document, and a refused grant brings
  // neither.
  expect(await ask('setBrowserSitePermission', id, url, 'screen', true)).toBe(false)
  // The address sent along must be that of the page in view. The view is still at url, so a grant
  // meant for another path is rejected instead of falling to the wrong page.
  await expect(ask('setBrowserSitePermission', id, `${url}other`, 'camera', true)).rejects.toThrow(
    'The page changed. Open site information again.',
  )
})

test('a site finds no dialog of Chromium’s that would cover the window, or end it', async () => {
  // Both wishes have to fail by themselves. A dialog waiting for an answer would leave the promise
  // pending, and outcome would not return.
  expect(await outcome(`new PresentationRequest(['https://screen.test/']).start()`)).toBe('NotFoundError')
  const papers = `{ requests: [{ protocol: 'openid4vp-v1-unsigned', data: {} }] }`
  expect(await outcome(`navigator.credentials.get({ digital: ${papers} })`)).toBe('NotSupportedError')
})

test('a site copies what its user presses for', async () => {
  const site = await app.embedded('webview', url)
  // Writing to the clipboard needs a focused document and a recent action of the user, hence the
  // focus, the wait for it and the click before the request.
  await ask('focusBrowserView', id)
  await site.waitUntil('document.hasFocus()')
  await site.click('body')
  expect(await outcome(`navigator.clipboard.writeText('from the site')`)).toBe('granted')
  expect(await window.clipboardText()).toBe('from the site')
})

test('a connection is called secure only when its certificate has been seen', async () => {
  expect(await siteInfo()).toMatchObject({ security: 'insecure', certificate: null, route: null })
  const isSecure = { url: secureURL, security: 'secure' }
  // The page leaves by itself here, so the new state has to be polled for. After
  // navigateBrowserView below, the state is read once, directly after the call resolves.
  await (await app.embedded('webview', url)).evaluate(`void (location.href = '${secureURL}')`)
  await vi.waitFor(async () => expect(await siteInfo()).toMatchObject(isSecure))
  await ask('navigateBrowserView', id, secureURL)
  expect(await siteInfo()).toMatchObject({
    ...isSecure,
    certificate: { protocol: 'TLS 1.3' },
  })
  await ask('navigateBrowserView', id, doubtfulURL)
  // The protocol is known here too, so having certificate details does not suffice for 'secure'.
  const hasCome = { url: doubtfulURL, certificate: { protocol: 'TLS 1.3' } }
  expect(await siteInfo()).toMatchObject({ ...hasCome, security: 'unknown' })
})

test('an encrypted page sends a form to one that is not', async () => {
  await ask('navigateBrowserView', id, secureURL)
  const action = url.replace('127.0.0.1', '0.0.0.0')
  await (await app.embedded('webview', 'https:')).evaluate(`{
    document.body.innerHTML = '<form method="post" action="${action}">'
    document.forms[0].submit()
  }`)
  await vi.waitFor(async () => expect(await siteInfo()).toMatchObject({ url: action }))
})

async function openBrowserSettings(): Promise<void> {
  await window.press('Meta+Comma')
  // By keys, since a press might still reach the site below a dialog that has only just opened.
  await window.waitFor('.dialog-tabs button:focus', 'Appearance')
  // Focus starts on Appearance and moves one tab with each stroke. Waiting for the name before the
  // next stroke keeps the steps in line, and the loop ends on Browser.
  for (const name of ['Customization', 'Terminal', 'Browser']) {
    await window.press('ArrowDown')
    await window.waitFor('.dialog-tabs button:focus', name)
  }
}

test('a profile keeps its sign-ins over a restart, shares them with no other, and goes with them', async () => {
  // With the old view gone, the page looked up below is the one opened through the palette.
  await ask('destroyBrowserView', id)
  await openBrowserSettings()
  await window.click('button', 'Add Profile')
  await window.waitFor('[aria-label="Name of Profile 2"]')
  await window.click('button', 'Save')
  await window.waitForGone('.settings-content')

  const address = `${url}plain`
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette input:focus')
  await window.type(address)
  await window.waitFor('.search-result.is-active', address)
  await window.press('Enter')
  // Looks the page up anew at each call, so it also works after a change of profile and after the
  // restart.
  const cookies = async () => (await app.embedded('webview', address)).evaluate('document.cookie')
  await vi.waitFor(async () => {
    const site = await app.embedded('webview', address)
    // The max-age makes the cookie a lasting one; a session cookie is not meant to outlive the
    // restart.
    await site.evaluate(`document.cookie = 'user=me; max-age=9999'`)
  })
  await window.click('.browser-profile')
  await window.click('[role="menuitemradio"]', 'Profile 2')
  await window.waitFor('.browser-profile', 'Profile 2')
  await vi.waitFor(async () => expect(await cookies()).toBe(''))
  await (await app.embedded('webview', address)).waitUntil(`document.visibilityState === 'visible'`)
  await (await app.embedded('webview', address)).evaluate(`document.cookie = 'user=other; max-age=9999'`)

  // The restart yields a new window, and the shared variable has to take it because
  // openBrowserSettings reads it.
  window = await app.restart()
  await window.waitFor('.browser-profile', 'Profile 2')
  await vi.waitFor(async () => expect(await cookies()).toBe('user=other'))

  await openBrowserSettings()
  await window.click('[aria-label="Delete Profile 2"]')
  await window.click('.dialog button', 'Delete profile')
  await window.waitForGone('[aria-label="Name of Profile 2"]')
  await window.press('Escape')
  await window.waitFor('.browser-profile', 'D')
  // This cookie was written before the restart, so its return shows that it was kept, not
  // overwritten by Profile 2 and not deleted with it.
  await vi.waitFor(async () => expect(await cookies()).toBe('user=me'))
})
