import { readFileSync, statSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { launchApp } from '../launch-app'

/** A framework's way to notice changes: what scripts assign is no news to it. */
const LOGIN_FORM = `<form action="/in"><input id="user" name="user"><input id="secret" type="password"><button>Go</button></form>
  <script>
    seen = {}
    for (const field of document.querySelectorAll('input')) {
      field.addEventListener('input', () => { seen[field.id] = field.value })
      Object.defineProperty(field, 'value', {
        get: () => Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').get.call(field),
        set: () => { seen.stolen = true },
      })
    }
  </script>`
const server = createServer(({ url }, response) => {
  response.setHeader('content-type', 'text/html')
  response.end(`<title>${url}</title>${url?.startsWith('/in') ? 'Welcome' : LOGIN_FORM}`)
})
let bus: PrivateBus
let app: DrivenApp
let window: DrivenWindow
let site: DrivenWindow
let origin: string

const vaultPath = () => join(app.home, '.config/Quilfen Terminal/browser-passwords.enc')

async function openLoginPage(): Promise<void> {
  site = await vi.waitFor(() => app.embedded('webview', origin))
  await site.evaluate(`void setTimeout(() => location.assign('${origin}/'))`)
  await site.waitUntil(`document.title === '/' && document.readyState === 'complete'`)
  await window.waitFor('.browser-address', new URL(origin).host)
}

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', () => resolve()))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  bus = await startPrivateBus()
  await bus.startKeyring()
  app = await launchApp({ variables: bus.environment })
  window = await connectedWindow(app)
  await window.evaluate('quilfen.createTemporaryTab()')
  await window.rightClick('.new-tab-button')
  await window.click('.row', 'Browser')
  await window.click('input[type="text"]')
  await window.press('Control+KeyA')
  await window.type(origin)
  await window.click('.primary-button')
})
afterAll(async () => {
  server.close()
  await bus.stop()
})

test('a login is offered for saving, kept in secret, and filled in after a restart', async () => {
  await openLoginPage()
  await site.click('#user')
  await site.type('Anna')
  await site.click('#secret')
  await site.type('hunter2')
  await site.press('Enter')
  await window.waitFor('strong', 'Save password?')
  await window.screenshot('/tmp/h/passwords-save.png')
  await window.click('button', 'Save')
  await window.waitForGone('strong', 'Save password?')
  expect(statSync(vaultPath()).mode & 0o777).toBe(0o600)
  expect(readFileSync(vaultPath(), 'latin1')).not.toMatch(/Anna|hunter2|127/)

  window = await app.restart()
  await openLoginPage()
  await site.click('#user')
  await window.waitFor('[role="option"]', 'Anna')
  await window.screenshot('/tmp/h/passwords-list.png')
  await site.press('ArrowDown')
  await site.press('Enter')
  await site.waitUntil(`seen.secret === 'hunter2' && seen.user === 'Anna' && !seen.stolen`)
})
