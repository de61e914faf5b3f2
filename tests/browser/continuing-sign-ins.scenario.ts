import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { launchApp } from '../launch-app'
import { type SSHHost, startSSHHost } from '../remote/ssh-host'
import { showServer, withServers } from '../remote/with-servers'
import { openLocalTunnel } from '../shell/local-tunnel'

const COOKIES = ['session=1', 'lasting=2; Max-Age=9999', 'wide=3; Domain=shop.test; HttpOnly; SameSite=Lax']
const server = createServer(({ url, headers }, response) => {
  response.setHeader('content-type', 'text/html')
  if (url?.endsWith('/in')) response.setHeader('set-cookie', COOKIES)
  response.end(`<title>Shop</title>${headers.cookie ?? 'a stranger'}`)
})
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
const SIGNED_IN = `new Promise((resolve, reject) => {
  const opening = indexedDB.open('shop', 1)
  opening.onupgradeneeded = () => reject(new Error('The database is not there.'))
  opening.onsuccess = () => {
    const reading = opening.result.transaction('keys').objectStore('keys').get('key')
    reading.onsuccess = async () => resolve([localStorage.user, await reading.result.text(), document.body.innerText])
  }
})`

let host: SSHHost
let bus: PrivateBus
/** The way to the site, whatever its name. */
let tunnel: Awaited<ReturnType<typeof openLocalTunnel>>
let variables: Record<string, string>

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  ;[host, bus] = await Promise.all([startSSHHost(), startPrivateBus()])
  await bus.startKeyring()
  tunnel = await openLocalTunnel((server.address() as AddressInfo).port)
  variables = { ALL_PROXY: `socks5://127.0.0.1:${tunnel.port}` }
  host.installService(bus.environment)
})
afterAll(async () => {
  tunnel.close()
  server.close()
  await host.stop()
  await bus.stop()
})

const CONTINUATION = '[data-setting-id="browser.profile-continuation"] input'
/** What the site says to whom it knows. */
const WELCOME = 'session=1; lasting=2; wide=3'

async function find(window: DrivenWindow, words: string, result: string): Promise<void> {
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette input:focus')
  await window.type(words)
  await window.waitFor('.search-result.is-active', result)
  await window.press('Enter')
}

async function siteOf(app: DrivenApp): Promise<DrivenWindow> {
  await expect.poll(() => app.embedded('webview', 'shop.test').catch(() => undefined)).toBeDefined()
  const site = await app.embedded('webview', 'shop.test')
  await site.waitUntil('document.title === "Shop"')
  return site
}

const isSignedIn = async (app: DrivenApp) =>
  expect(await (await siteOf(app)).evaluate(SIGNED_IN)).toEqual(['Anna', 'of Anna', WELCOME])

test('a sign-in goes on at the next computer, and comes back', async () => {
  const near = await launchApp({ home: host.home, variables: { ...variables, ...bus.environment } })
  let window = await near.mainWindow()
  await window.waitFor('dialog')
  await window.press('Enter')
  await window.waitFor('.connection-dot.connected')
  await find(window, 'continue sign-ins', 'Continue sign-ins')
  await window.click(CONTINUATION)
  await window.click('button', 'OK')
  await window.waitFor(`${CONTINUATION}:checked`)
  await window.press('Escape')
  await find(window, 'http://shop.test/in', 'shop.test')
  await (await siteOf(near)).evaluate(SIGN_IN)
  let t = Date.now()
  near.process.kill('SIGTERM')
  expect(await near.exited).toBe(0)
  console.log('quit', Date.now() - t)

  const far = await launchApp(withServers([host], { variables }))
  const other = await connectedWindow(far)
  await showServer(other)
  await isSignedIn(far)

  await near.start()
  window = await near.mainWindow()
  try {
    await window.waitFor('.profile-access', 'is in use on')
    await window.screenshot('/tmp/h/s3.png')
    t = Date.now()
    await window.click('.profile-access')
    await isSignedIn(near)
    console.log('taken', Date.now() - t)
    await other.waitFor('.profile-access', 'is in use on')

    const service = host.processes().filter(({ command }) => command.includes('quilfen-service.js run'))
    console.log(
      host.processes().map(p => p.command),
      service,
    )
    for (const { pid } of service) process.kill(pid, 'SIGKILL')
    await new Promise(r => setTimeout(r, 3000))
    await window.screenshot('/tmp/h/s4.png')
    await isSignedIn(near)
    await other.screenshot('/tmp/h/s5.png')
  } finally {
    console.log(near.output, far.output)
  }
}, 100_000)
