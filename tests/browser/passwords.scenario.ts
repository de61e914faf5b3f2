/*
 * Drives the launched app against a small HTTP server to see when a login is offered for saving,
 * where it is filled in, and what the settings show of it. The tests share one app, one vault and
 * one view id, and build on each other in order: the first saves and updates Anna's login, the
 * second refuses saving for the site, and the third needs both. Opening a page sets `site`, into
 * which the sign-in then types, while answers to the shell's popups go through `window`. The
 * private bus and its keyring have to run before the app, which is launched with the bus's
 * environment.
 */
import { readFileSync, statSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { launchApp } from '../launch-app'

/** What scripts assign is no news to many frameworks, and some sites put a property of their own over a field's. */
const WATCH_FIELDS = `<script>
  seen = {}
  for (const field of document.querySelectorAll('input')) {
    field.addEventListener('input', () => { seen[field.id] = field.value })
    const { get } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')
    Object.defineProperty(field, 'value', { get, set() { seen.stolen = true } })
  }
</script>`
/**
 * Looked up by the exact path, and anything else answers with Welcome. The fields have no names,
 * so a form leads to "/in?" with an empty query, and signIn looks only at how the title begins.
 */
const pages: Record<string, string> = {
  '/login': `<form action="/in"><input id="user"><input id="secret" type="password"><button>Go</button></form>${WATCH_FIELDS}`,
  '/join': `<input id="user" type="email"><input id="secret" type="password" autocomplete="new-password">
    <div role="button">Continue</div>`,
  '/change': `<form action="/in">${'<input type="password">'.repeat(3)}<button>Go</button></form>`,
  // A site's own address, but what others have written.
  '/upload':
    '<form action="/in"><input id="user"><input id="secret" type="password"><button>Go</button></form>',
  '/frame': '<iframe src="/login"></iframe>',
}
const server = createServer(({ url = '' }, response) => {
  response.setHeader('content-type', 'text/html')
  // Without allow-same-origin, the sandbox gives the page an opaque origin, although its address
  // is that of the other pages.
  if (url === '/upload') response.setHeader('content-security-policy', 'sandbox allow-scripts allow-forms')
  response.end(`<title>${url}</title>${pages[url] ?? 'Welcome'}`)
})
const id = crypto.randomUUID()
/**
 * The same numbers as in the pane's style in showBrowser, and the two have to stay equal.
 */
const box = { x: 300, y: 200, width: 700, height: 400 }
let bus: PrivateBus
let app: DrivenApp
let window: DrivenWindow
let site: DrivenWindow
let port: number

const vaultPath = () => join(app.home, '.config/Quilfen Terminal/browser-passwords.enc')
/**
 * Each word becomes a literal in the script: a string arrives quoted, and null and true as they
 * are.
 */
const ask = (member: string, ...words: unknown[]) =>
  window.evaluate(`quilfen.${member}(${words.map(word => JSON.stringify(word)).join()})`)

/**
 * The pane lives in the window's document, so it has to be added again after a restart. The braces
 * around the script keep `pane` out of the global scope.
 */
async function showBrowser(): Promise<void> {
  await window.evaluate(`{
    const pane = document.createElement('div')
    pane.style.cssText = 'position: fixed; left: 300px; top: 200px; width: 700px; height: 400px; anchor-name: --browser-${id}'
    document.documentElement.append(pane)
  }`)
  const scope = { serviceId: crypto.randomUUID(), browserProfileId: null, local: true }
  await ask('createBrowserView', id, 'about:blank', box, scope)
  await ask('setBrowserViewVisible', id, true)
}

/**
 * The other host reaches the same server as a different site. Waiting for the focus matters,
 * because the typing that follows goes wherever the keyboard is.
 */
async function open(path: string, host = '127.0.0.1'): Promise<void> {
  const url = `http://${host}:${port}${path}`
  await ask('navigateBrowserView', id, url)
  await ask('focusBrowserView', id)
  site = await app.embedded('webview', url)
  await site.waitUntil('document.hasFocus()')
}

async function signIn(username: string, password: string): Promise<void> {
  await site.click('#user')
  await site.type(username)
  await site.click('#secret')
  await site.type(password)
  // Asked before the press, which may already replace the document. The page at /join has no form
  // and leads nowhere, so waiting there would never end.
  const hasForm = await site.evaluate('document.forms.length > 0')
  await site.click('button, [role="button"]')
  // What is opened next would come before the page that the form leads to.
  if (hasForm) await site.waitUntil('document.title.startsWith("/in")')
}

async function choose(selector: string, text: string): Promise<void> {
  await window.hover(selector, text)
  // A popup that has only just opened takes no press, which could be meant for the site.
  await sleep(500)
  await window.click(selector, text)
}

async function openBrowserSettings(): Promise<void> {
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette input:focus')
  await window.type('saved passwords')
  // Enter takes the active result, so this waits until the search has got to the right one.
  await window.waitFor('.search-result.is-active', 'Passwords')
  await window.press('Enter')
  await window.waitFor('.browser-credentials')
}

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, () => resolve()))
  port = (server.address() as AddressInfo).port
  bus = await startPrivateBus()
  await bus.startKeyring()
  app = await launchApp({ variables: bus.environment })
  window = await connectedWindow(app)
  await showBrowser()
})
afterAll(async () => {
  server.close()
  await bus.stop()
})

test('a login is offered for saving, kept in secret, and filled in after a restart', async () => {
  await open('/login')
  await signIn('Anna', 'hunter2')
  await window.waitFor('strong', 'Save password?')
  await choose('button', 'Save')
  await window.waitForGone('strong', 'Save password?')
  expect(statSync(vaultPath()).mode & 0o777).toBe(0o600)
  // Latin-1 turns each byte into one character, so a readable name, password or address would show
  // up anywhere in the file.
  expect(readFileSync(vaultPath(), 'latin1')).not.toMatch(/Anna|hunter2|127/)

  window = await app.restart()
  await showBrowser()
  await open('/login')
  // Clicks by script the first button of a dialog that appears directly in the shell's element.
  // Anna's option still has to be found open after that.
  await window.evaluate(`new MutationObserver(() =>
    document.querySelector('.shell-site > [role="dialog"]')?.shadowRoot.querySelector('button').click()
  ).observe(document.querySelector('.shell-site'), { childList: true })`)
  await site.click('#user')
  await window.waitFor('[role="option"]', 'Anna')
  // The window shows the name, but the page's own markup must not hold it before the user has
  // chosen.
  expect(await site.evaluate('document.documentElement.outerHTML')).not.toContain('Anna')
  await site.press('Escape')
  await window.waitForGone('[role="option"]')
  await site.type('a')
  await site.press('Tab')
  await window.waitFor('[role="option"]', 'Anna')
  await site.press('ArrowDown')
  await window.waitFor('.only-spoken', 'Anna')
  await site.press('Enter')
  // `seen` is written by the page's input listeners, so a value that is set without an event does
  // not count. `stolen` appears when the value is assigned through the property that the page has
  // put over the field's. The "a" typed above must have given way to the whole name.
  const isFilled = `seen.secret === 'hunter2' && seen.user === 'Anna' && !seen.stolen`
  await site.waitUntil(isFilled)

  await open('/login')
  await site.click('#secret')
  await choose('[role="option"]', 'Anna')
  await site.waitUntil(`${isFilled} && document.hasFocus() && document.activeElement.id === 'secret'`)

  await open('/change')
  await site.click('input')
  await window.waitFor('[role="option"]', 'Anna')
  await site.press('Escape')
  // The tabs lead through the three fields, as old password, new one and its repetition, and the
  // line break submits the form. The page has no field for a name, yet the offer has to tell whose
  // login it is.
  await site.type('hunter2\tfresh\tfresh\n')
  await window.waitFor('strong', 'Update password?')
  await window.waitFor('small', 'Anna')
  await choose('button', 'Update')
  await window.waitForGone('strong', 'Update password?')
})

test('frames, unprotected sites and fields for new passwords get nothing, but a new login is offered', async () => {
  const expectNothing = async () => {
    // An offer comes half a second after the form.
    await sleep(700)
    expect(await window.evaluate(`document.querySelector('.shell-site > [role="dialog"]')`)).toBeNull()
  }
  await open('/frame')
  // The frame's page is the login page of the same address, and "A" begins a name that is saved
  // for it.
  await site.evaluate('frames[0].document.querySelector("input").focus()')
  await site.type('A')
  await expectNothing()
  await open('/upload')
  await signIn('Anna', 'secret')
  await expectNothing()
  await open('/login', '127.0.0.2')
  await signIn('Eve', 'secret')
  await expectNothing()
  await open('/join')
  await site.click('#secret')
  await expectNothing()
  await signIn('new@a.test', 'fresh')
  await window.waitFor('small', 'new@a.test')
  // Names what has the keyboard: the id of an element in the site, or else the text of what is
  // focused within a shadow root in the window, or its host's label. Anything else gives an empty
  // result, on which the loop below keeps polling.
  const focused = async () =>
    (await site.evaluate('document.hasFocus() && document.activeElement.id')) ||
    (await window.evaluate(
      `(({ shadowRoot, ariaLabel }) =>
        shadowRoot && (shadowRoot.activeElement?.textContent ?? ariaLabel))(document.activeElement)`,
    ))
  // It takes no key at first, either.
  await sleep(500)
  // Walks by Tab until the wanted button has the keyboard. Each round waits for a place other than
  // the last, so a slow change of focus is not taken for a step.
  for (let place: unknown; place !== 'Never for this site'; place = await focused()) {
    await window.press('Tab')
    // One that leads out of the site arrives a moment later.
    await expect.poll(focused).toSatisfy(now => now && now !== place)
  }
  await window.press('Enter')
  await window.waitForGone('strong', 'Save password?')
})

test('the settings list logins without passwords, and say when the vault is damaged', async () => {
  await openBrowserSettings()
  // The site is listed here because the previous test chose never to save for it.
  await window.waitFor('.browser-credentials li', `http://127.0.0.1:${port}`)
  await window.click('button', 'Allow saving')
  await window.waitForGone('button', 'Allow saving')
  // One login is left in all: the update replaced Anna's instead of adding another, and neither
  // Eve's nor the new one was saved.
  await window.click('.browser-credentials summary', 'Saved passwords 1')
  await window.waitFor('.browser-credentials li', 'Anna')
  await window.click('button', 'Delete')
  await window.waitFor('.browser-credentials', 'No saved passwords yet.')
  await window.press('Escape')
  await window.waitForGone('.browser-credentials')

  // The end is exclusive, so this clears the four bytes 20 to 23 and leaves the file's length as
  // it was.
  const damaged = readFileSync(vaultPath()).fill(0, 20, 24)
  writeFileSync(vaultPath(), damaged)
  await openBrowserSettings()
  await window.waitFor('[role="alert"]', 'Password vault is invalid. Existing data was preserved.')
  // Opening the settings must not write over a vault that cannot be read.
  expect(readFileSync(vaultPath()).equals(damaged)).toBe(true)
})
