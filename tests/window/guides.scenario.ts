/*
 * Takes the product tour and the browser tour in a launched application, and checks which window
 * shows them, what they light up and who has the keyboard during and after them. The tests build
 * on one another: the first one leaves the tour for good, so the later ones start it again from
 * the settings. A local server supplies the page for the browser. Most checks on the keyboard type
 * a command into a terminal and look for the file that it creates, or ask the embedded page
 * whether it has the focus.
 */
import { existsSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TYPING_PAUSE_MS } from '../../src/domain/typing-pause'
import type { DrivenApp } from '../driver'
import { middleOf } from '../driver/beside-shell'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { lastPress } from '../driver/last-press'
import { startAgent } from '../driver/window-with-agent'
import { launchApp } from '../launch-app'

const server = createServer((_request, response) => response.end('A page'))
let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  await new Promise<void>(ready => server.listen(0, '127.0.0.1', ready))
  app = await launchApp({ tours: true })
  window = await connectedWindow(app)
})
afterAll(() => void server.close())

/**
 * Read at each call, because the system picks the port only when the server starts to listen.
 */
const port = () => (server.address() as AddressInfo).port
const title = () => window.evaluate<string>(`document.querySelector('.guide-card h2').textContent`)

/** Goes through the tour, whose steps each leave the named targets bright. */
async function takeTour(steps: string[]): Promise<void> {
  // The list must have as many entries as the tour has steps, since the total is part of the label
  // that is awaited. An empty entry stands for a step without a spotlight.
  for (const [index, names] of steps.entries()) {
    await window.waitFor(`.guide-progress[aria-label="Step ${index + 1} of ${steps.length}"]`)
    // The key at the end of the round goes to whatever has the focus, so the card must have it
    // first.
    await window.waitUntil(`document.activeElement.matches('.guide-card')`)
    // A target counts as bright when it has a width and lies within the spotlight, give or take
    // one pixel: with a spotlight from 100 to 300, a target may reach from 99 to 301. Of the
    // workspaces only the first child is measured. The condition is asked again until it holds,
    // which leaves time for the spotlight to move.
    await window.waitUntil(`{
      const spotlight = document.querySelector('.guide-spotlight')?.getBoundingClientRect()
      const isBright = name => {
        const target = document.querySelector('[data-guide="' + name + '"]')
        const measured = name === 'workspaces' ? target.firstElementChild : target
        const { left, top, right, bottom, width } = measured?.getBoundingClientRect() ?? {}
        return width > 0 && left >= spotlight.left - 1 && right <= spotlight.right + 1 &&
          top >= spotlight.top - 1 && bottom <= spotlight.bottom + 1
      }
      const names = ${JSON.stringify(names.split(' ').filter(Boolean))}
      spotlight ? names.length > 0 && names.every(isBright) : names.length === 0
    }`)
    // This also leaves the last step, after which the card has to vanish.
    await window.press(index === 0 ? 'Enter' : 'ArrowRight')
  }
  await window.waitForGone('.guide-card')
}

/** Drops the second tab on the first one, after the rest that joins them. */
async function standTogether(): Promise<void> {
  const first = await middleOf(window, '.view-tab')
  await window.pointer('mousePressed', await middleOf(window, '.view-tab:nth-child(2)'))
  // The pointer moves twice with the button held and then stays in the middle of the first tab.
  // The release has to wait for the hint, as only then do the tabs join.
  await window.pointer('mouseMoved', { ...first, x: first.x + 5 }, 'left')
  await window.pointer('mouseMoved', first, 'left')
  await window.waitFor('.merge-hint', 'ready to split')
  await window.pointer('mouseReleased', first)
}

/**
 * Returns after the click without waiting for the tour, so the callers wait for the card or the
 * question that they expect.
 */
async function showGuideFromSettings(row: string): Promise<void> {
  await window.press('Meta+Comma')
  await window.click('.dialog-tabs button', 'Application')
  await window.click(`[data-setting-id="application.${row}"] button`)
}

test('a new user sees the tour in one window, and can leave it for good', async () => {
  await window.waitFor('.guide-card h2', 'Welcome to Quillfen')
  // A second launch with the same home opens a window in the running application and then ends by
  // itself.
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const [, other] = await app.windows(2)
  await other!.waitFor('.connection-dot.connected')
  // No command would run during a tour.
  await other!.press('Meta+Comma')
  await other!.waitFor('.dialog-tabs')
  await other!.press('Escape')
  await other!.waitForGone('.guide-card')
  await lastPress(other!.pressCloseButton())
  // Dispatching a cancelable event gives false when a listener has prevented its default. False
  // therefore means that the card has kept the key from the browser.
  const isLeftToChromium = (press: object) =>
    window.evaluate(`document.querySelector('.guide-card').dispatchEvent(
      new KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...${JSON.stringify(press)} }))`)
  expect(await isLeftToChromium({ key: 'F5' })).toBe(false)
  expect(await isLeftToChromium({ key: 'w', ctrlKey: true })).toBe(false)
  await window.press('Shift+Tab')
  await window.waitFor('.guide-card button:focus', 'Start Tour')
  await window.press('Enter')
  await window.waitFor('.server-switcher-menu:popover-open')
  // A press beside the card changes nothing.
  await window.pointer('mousePressed', { x: 700, y: 600 })
  await window.pointer('mouseReleased', { x: 700, y: 600 })
  // The title is still that of the second step, so the press has neither moved the tour on nor
  // ended it.
  expect(await title()).toBe('Add a remote server')
  await window.waitFor('.server-switcher-menu:popover-open')
  await window.press('Escape')
  await window.waitForGone('.guide-card')
  await window.waitForGone('.server-switcher-menu')
  // A further claim is refused, so no other window would show the tour after it was left with
  // Escape.
  expect(await window.evaluate('quilfen.claimProductGuide()')).toBe(false)
})

test('the tour points at everything that it explains, and gives the terminal its keys back', async () => {
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(app.home)}, 'Shop')`)
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  // The sidebar is closed beforehand, because some steps point into it. The tour has to open it
  // for them and close it again at the end.
  await window.evaluate(`quilfen.getAppPreferences().then(preferences =>
    quilfen.setAppPreferences({ ...preferences, fileSidebarOpen: false }))`)
  await window.waitForGone('.file-sidebar')
  await showGuideFromSettings('product-guide')
  await window.waitFor('.guide-card')
  await window.press('Meta+KeyD')
  await takeTour([
    '',
    'server server-menu',
    'new-workspace',
    'workspaces',
    'workspaces',
    '',
    'new-tab',
    'right-sidebar',
    'right-sidebar',
    'right-sidebar',
    'split',
    'agent-management',
    'settings',
  ])
  await window.waitFor('.terminal-native-input:focus')
  await window.waitForGone('.file-sidebar')
  // A single pane shows that the stroke for splitting, pressed while the first card was up, did
  // nothing.
  const { length } = await window.evaluate<unknown[]>(
    'quilfen.getSnapshot().then(({ temporaryTabs }) => temporaryTabs[0].panes)',
  )
  expect(length).toBe(1)
})

test('the tour of the browser takes no key of a user who leaves the page that an agent has opened', async () => {
  const { agent, quilfen } = await startAgent(window, app.home)
  await quilfen('review', 'browser', `http://localhost:${port()}`)
  await expect.poll(() => app.embedded('webview', 'localhost').catch(() => undefined)).toBeDefined()
  // The page has the keyboard once its user can have seen it.
  await (await app.embedded('webview', 'localhost')).waitUntil('document.hasFocus()')
  // Types at once after the press. The file appears only if the terminal got every key, and
  // neither a tour nor the page took one.
  await window.click('.rail-nav-item', 'New terminal')
  await window.type('touch typed\n')
  await expect.poll(() => existsSync(join(app.home, 'typed'))).toBe(true)

  // Nor does it come when they step in where the agent works, beside its terminal.
  await window.click('.workspace-row', 'Project')
  await standTogether()
  await window.click('.terminal-webgl-canvas')
  const site = await app.embedded('webview', 'localhost')
  // The length comes from the application's own constant, so this wait follows when that changes.
  await sleep(TYPING_PAUSE_MS)
  await site.click('body')
  await site.waitUntil('document.hasFocus()')
  await showGuideFromSettings('product-guide')
  await window.waitFor('.guide-card')
  await site.waitUntil('!document.hasFocus()')
  await window.press('Tab')
  // Whoever types on means the terminal, in which they then press.
  await window.type('l s\n')
  // The text holds a space and an Enter, and each would press a button that had the focus. The
  // first title shows that neither did.
  expect(await title()).toBe('Welcome to Quillfen')
  const { x, y } = await window.evaluate<{ x: number; y: number }>(
    `document.querySelector('.terminal-webgl-canvas').getBoundingClientRect().toJSON()`,
  )
  // Presses just inside the corner of the terminal while the tour is up. After Escape the keyboard
  // must go there, and not back to the site that had it before the tour.
  await window.pointer('mousePressed', { x: x + 9, y: y + 9 })
  await window.pointer('mouseReleased', { x: x + 9, y: y + 9 })
  await window.press('Escape')
  await window.waitFor('.terminal-native-input:focus')

  agent.exit()
  await window.waitFor('.browser-agent', 'Connect agent')
  await sleep(TYPING_PAUSE_MS)
  // Nor when they answer what a page asks.
  const answer = site.evaluate(`confirm('Sure?')`)
  // The answer is not awaited before this click, since the page stands still in its question until
  // somebody presses OK.
  await window.click('button', 'OK')
  expect(await answer).toBe(true)
  await window.click('.terminal-webgl-canvas')
  await window.type('touch answered\n')
  await expect.poll(() => existsSync(join(app.home, 'project/answered'))).toBe(true)
  await window.click('.rail-nav-item', 'New terminal')
})

test('the tour of the browser comes with the first page, in one window', async () => {
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const [, other] = await app.windows(2)
  await other!.waitFor('.connection-dot.connected')
  // On a busy computer the page comes up below the tour.
  await window.evaluate(`{
    const create = quilfen.createBrowserView
    const awaited = new Promise(resolve => (window.letPageCome = resolve))
    quilfen.createBrowserView = (...page) => awaited.then(() => create(...page))
    undefined
  }`)
  await showGuideFromSettings('browser-guide')
  await window.waitFor('input[type="text"]:focus')
  await window.type(`http://127.0.0.1:${port()}`)
  await window.click('.primary-button')
  await window.waitUntil(`document.activeElement.matches('.guide-card')`)
  // The request for the page has been held until now, so the page appears when the card already
  // has the keyboard. The tour must keep it all the same.
  await window.evaluate('letPageCome()')
  await window.waitFor('.shell-site.is-shown')
  await takeTour([
    'browser-toolbar',
    'browser-agent',
    'browser-agent',
    'browser-profile',
    'browser-profile',
    'browser-profile',
  ])
  await window.waitUntil('quilfen.isBrowserGuideCompleted()')
  const site = () => app.embedded('webview', '127.0.0.1')
  // The page is looked up anew each time, and a lookup that fails only makes the poll go on.
  await expect.poll(() => site().catch(() => undefined)).toBeDefined()
  await (await site()).waitUntil('document.hasFocus()')
  await showGuideFromSettings('browser-guide')
  await window.waitUntil(`document.activeElement.matches('.guide-card')`)
  await (await site()).waitUntil('!document.hasFocus()')
  // Leaving early has to give the keyboard back to the page just as finishing does.
  await window.press('Escape')
  await (await site()).waitUntil('document.hasFocus()')

  // Lets the test know when this window has its answer on whether the tour was completed. Without
  // that, the check below could pass merely because the window had not asked yet.
  await other!.evaluate(`{
    const ask = quilfen.isBrowserGuideCompleted
    window.asked = new Promise(resolve => (quilfen.isBrowserGuideCompleted = () => ask().finally(resolve)))
    undefined
  }`)
  await other!.click('.view-tab', '127.0.0.1')
  await other!.waitFor('.browser-toolbar')
  await other!.evaluate('asked')
  // No command would run during a tour.
  await other!.press('Meta+Comma')
  await other!.waitFor('.dialog-tabs')
  await other!.press('Escape')
})

test('only a Mac has settings for file access, and only a package with an address sends usage data', async () => {
  await window.press('Meta+Comma')
  await window.click('.dialog-tabs button', 'Application')
  await window.waitFor('[data-setting-id="application.usage-data"] input:disabled')
  // The tab is known to be open from the line before, so a missing row means that there is none,
  // not that it is still to come.
  await window.waitForGone('[data-setting-id="application.file-access"]')
  await window.waitForGone('[data-setting-id="application.updates"]')
  await window.press('Escape')
  await expect(window.evaluate('quilfen.openLocalAppDataAccessSettings()')).rejects.toThrow(
    'App-data privacy settings are only available on macOS.',
  )
  // The consent is given as a string instead of a boolean, and that is refused.
  await expect(window.evaluate('quilfen.setTelemetryConsent("true")')).rejects.toThrow(
    'Telemetry consent is invalid.',
  )
  const isDismissed = () => window.evaluate('quilfen.isLocalAppDataAccessPromptDismissed()')
  await window.evaluate('quilfen.finishLocalAppDataAccessGuide(true)')
  expect(await isDismissed()).toBe(false)
  await window.evaluate('quilfen.dismissLocalAppDataAccessPrompt()')
  // The restart gives a new window, which must replace the old one because the helper above reads
  // this variable. It also shows that the dismissal outlives the application, while finishing the
  // guide did not count as one.
  window = await app.restart()
  expect(await isDismissed()).toBe(true)
})
