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

const COOKIES = ['session=1', 'lasting=2; Max-Age=9999', 'wide=3; Domain=shop.test; HttpOnly; SameSite=Lax']
/** Both clients reach the same site through it. */
const proxy = createServer(({ url, headers }, response) => {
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
let variables: Record<string, string>

beforeAll(async () => {
  await new Promise<void>(resolve => proxy.listen(0, '127.0.0.1', resolve))
  ;[host, bus] = await Promise.all([startSSHHost(), startPrivateBus()])
  await bus.startKeyring()
  variables = { HTTP_PROXY: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}` }
  host.installService(bus.environment)
})
afterAll(async () => {
  proxy.close()
  await host.stop()
  await bus.stop()
})

async function openSettings(words: string, row: string): Promise<void> {}

test('a sign-in goes on at the next computer', async () => {
  const near = await launchApp({ home: host.home, variables: { ...variables, ...bus.environment } })
  const window = await near.mainWindow()
  await window.waitFor('dialog')
  await window.press('Enter')
  await window.waitFor('.connection-dot.connected')
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette input:focus')
  await window.type('continue sign-ins')
  await window.waitFor('.search-result.is-active', 'Continue sign-ins')
  await window.press('Enter')
  await window.waitFor('.browser-profile-settings')
  await window.screenshot('/tmp/h/s1.png')
}, 200_000)
