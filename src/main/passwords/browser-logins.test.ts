/*
 * Drives the logins of a browser page by events and checks what the popup shows, what gets filled
 * in and what the vault keeps. openPage attaches the code under test to a page object that only
 * records, and returns helpers that emit script messages, loads and popup choices. The vault is
 * real but unencrypted, and tests can hold up or refuse its reading through unlocked and
 * isRefused. Answers come later than the events, so tests wait for what should appear, and let the
 * vault finish before they claim that nothing did.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import {
  LOGIN_FILL,
  LOGIN_PAGE,
  type LoginPageMessage,
  type LoginPopupChoice,
  type LoginPopupModel,
} from '../../domain/passwords/login-messages'
import type { BrowserPage, PageEvent } from '../../shell/browser-page'
import { createEvent } from '../../shell/subscription'
import { standInWindow } from '../testing/stand-in-window'
import { BrowserCredentialStore } from './browser-credential-store'
import { attachBrowserLogins, configureBrowserLogins, setBrowserLoginAutomation } from './browser-logins'

const SITE = 'https://a.test'
/** It looks like a program of this computer. */
const OF_A_MACHINE = 'http://127.0.0.1:3000'
let folder: string
let vault: BrowserCredentialStore
/** Holds up the vault for as long as it is set. */
let unlocked: Promise<void> | undefined
/**
 * Makes the vault report that encryption is unavailable, so reading an existing file and any write
 * reject.
 */
let isRefused: boolean

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'quillfen-logins-'))
  // Both flags are looked at when the vault calls, not when it is made. Only unsealing waits for
  // unlocked; while that is undefined, the await ends at once.
  vault = new BrowserCredentialStore(join(folder, 'vault'), {
    ready: async () => !isRefused,
    seal: async text => Buffer.from(text),
    unseal: async sealed => {
      await unlocked
      return Buffer.from(sealed).toString()
    },
  })
  unlocked = undefined
  isRefused = false
  configureBrowserLogins(vault)
})
afterEach(() => rmSync(folder, { recursive: true }))

/** A browser page that shows and hears nothing but logins. */
function openPage(url = `${SITE}/login`) {
  const events = createEvent<PageEvent>()
  // The page shares this object, so a new url set by arriveAt is what the page reports from then
  // on.
  const state = { url, zoom: 1 }
  const filled: string[] = []
  const shown: { model?: LoginPopupModel; error?: string } = {}
  const page = {
    window: standInWindow(1).caller.window,
    state,
    events: events.on,
    // Each recorder changes only its own member. An error therefore leaves the model in place,
    // which lets a test see that the popup is still open.
    showLogins: (model: LoginPopupModel) => Object.assign(shown, { model }),
    showLoginError: (error: string) => Object.assign(shown, { error }),
    hideLogins: () => Object.assign(shown, { model: undefined }),
    tellTop: (name: string, value: { password: string }) =>
      name === LOGIN_FILL && filled.push(value.password),
  } as unknown as BrowserPage
  const bounds = { x: 0, y: 0, width: 800, height: 600 }
  const detach = attachBrowserLogins(
    page,
    () => ({ bounds, visible: true }),
    url => new URL(url).origin === OF_A_MACHINE,
  )
  // Runs also when the test fails, so no listener stays behind for the next one.
  onTestFinished(detach)
  return {
    page,
    shown,
    filled,
    // Document and origin follow the current url unless the message brings its own. With top
    // false, the message comes from a frame inside the page.
    say(message: object, top = true) {
      const value = { document: state.url, origin: new URL(state.url).origin, ...message }
      events.emit({ type: 'script', name: LOGIN_PAGE, value, top, reply() {} })
    },
    // This and goTo reach their neighbours through this, so they must be called on the returned
    // object and not be taken out of it.
    focus(username = '', passwordField = false, top = true) {
      const rect = { x: 10, y: 10, width: 100, height: 20 }
      this.say(
        { kind: 'focus', token: 't', username, passwordField, rect } satisfies Partial<LoginPageMessage>,
        top,
      )
    },
    // The load begins while the state still has the old url; only then does the url change and the
    // document show.
    goTo(next: string) {
      events.emit({ type: 'load', load: { id: next, url: next, phase: 'begun' } })
      this.arriveAt(next)
    },
    // Used alone, it shows a document whose load was never announced as begun.
    arriveAt(url: string) {
      state.url = url
      events.emit({ type: 'load', load: { id: url, url, phase: 'shown' } })
    },
    choose: (choice: LoginPopupChoice) => events.emit({ type: 'login', choice }),
    accounts: () => shown.model?.accounts.map(({ username }) => username),
  }
}

/**
 * The password names its account by default, so a filled 'of anton' tells whose login was used.
 */
const saved = (username: string, password = `of ${username}`, origin = SITE) => ({
  origin,
  username,
  password,
})
/** By then everything that was asked of the vault has been done. */
const settled = async () => {
  // The vault works in order, so one list waits for all that was queued before it. The repetition
  // leaves room for requests that follow from an earlier answer.
  for (let step = 0; step < 4; step++) await vault.list()
}

test('the list follows what is typed, and the chosen login alone reaches the page', async () => {
  // Ann belongs to another site and must not turn up in any list below.
  await vault.save([saved('Anna'), saved('anton'), saved('Bob'), saved('Ann', 'x', 'https://b.test')])
  const page = openPage()
  page.focus()
  await vi.waitFor(() => expect(page.accounts()).toEqual(['Anna', 'anton', 'Bob']))
  // Upper or lower case makes no difference: 'AN' finds both Anna and anton.
  page.focus('AN')
  await vi.waitFor(() => expect(page.accounts()).toEqual(['Anna', 'anton']))
  // With two accounts, ArrowDown leads from 1 back to 0 and ArrowUp from 0 to 1, so the selection
  // goes round at both ends. It ends on 1, which is anton.
  for (const selected of [1, 0, 1]) {
    page.say({ kind: 'key', key: selected === 1 ? 'ArrowUp' : 'ArrowDown' })
    expect(page.shown.model?.selected).toBe(selected)
  }
  page.say({ kind: 'key', key: 'Enter' })
  await vi.waitFor(() => expect(page.filled).toEqual(['of anton']))
  expect(page.shown.model).toBeUndefined()
})

test('whoever has left the field while the vault is read gets nothing any more', async () => {
  await vault.save([saved('Anna')])
  const page = openPage()
  page.focus()
  await vi.waitFor(() => expect(page.accounts()).toEqual(['Anna']))

  // Holds the vault, takes all steps in one go, and only then lets the read continue. What the
  // last step has changed is thus in force before any login arrives.
  const meanwhile = async (...steps: (() => void)[]) => {
    let unlock = () => {}
    unlocked = new Promise(resolve => {
      unlock = resolve
    })
    for (const step of steps) step()
    unlock()
    await settled()
    expect([page.filled, page.shown.model]).toEqual([[], undefined])
  }
  // The login was already chosen here, yet the next document must not receive it, even though it
  // is of the same site.
  await meanwhile(
    () => page.say({ kind: 'key', key: 'Enter' }),
    () => page.goTo(`${SITE}/other`),
  )
  await meanwhile(
    () => page.focus(),
    () => page.goTo(`${SITE}/third`),
  )
  await meanwhile(
    () => page.focus(),
    () => page.say({ kind: 'dismiss' }),
  )
  // The field could still be used while the next document was on its way.
  page.focus()
  await vi.waitFor(() => expect(page.accounts()).toEqual(['Anna']))
  // No begun load comes before this, so the arrival itself has to close the popup.
  page.arriveAt(`${SITE}/late`)
  expect(page.shown.model).toBeUndefined()
})

test('a user who keeps the vault locked is not asked again by the same document', async () => {
  await vault.save([saved('Anna')])
  const page = openPage()
  isRefused = true
  page.focus()
  // This is queued behind the read that the focus caused, so the refusal has happened before the
  // flag is cleared.
  await expect(vault.list()).rejects.toThrow()
  isRefused = false
  // The vault would answer again by now. That nothing shows proves that the refusal is remembered
  // for this document; the next one starts anew.
  page.focus('A')
  await settled()
  expect(page.shown.model).toBeUndefined()
  page.goTo(`${SITE}/next`)
  page.focus()
  await vi.waitFor(() => expect(page.accounts()).toEqual(['Anna']))
})

test('only what a secure site itself asks for is answered, and only while no agent acts', async () => {
  const http = 'http://a.test'
  // Logins exist for the refused origins too, so an empty popup below cannot come from a lack of
  // matches.
  await vault.save([saved('Anna'), saved('Anna', 'x', http), saved('Anna', 'x', OF_A_MACHINE)])
  const page = openPage()
  const expectNothing = async () => {
    await settled()
    expect(page.shown.model).toBeUndefined()
  }
  page.focus('', false, false)
  await expectNothing()
  // In turn: an unencrypted site, a program of this computer, an address with a username in it,
  // and no site at all. The third has the origin of SITE, for which Anna is saved, and still gets
  // nothing.
  for (const url of [http, OF_A_MACHINE, 'https://me@a.test/', 'about:blank']) {
    page.goTo(url)
    page.focus()
    await expectNothing()
  }
  page.goTo(SITE)
  page.say({ kind: 'submit', username: 'Eve', password: 'typed before the agent came' })
  setBrowserLoginAutomation(page.page, true)
  page.focus()
  // Nothing announces an offer that stays away, so the test gives it 600 milliseconds of real time
  // before looking.
  await new Promise(resolve => setTimeout(resolve, 600))
  await expectNothing()
  setBrowserLoginAutomation(page.page, false)
  page.focus()
  await vi.waitFor(() => expect(page.accounts()).toEqual(['Anna']))
})

test('a submitted login is offered for its own site, unless it is known or unwanted', async () => {
  const page = openPage()
  const submit = (username: string, password: string) => page.say({ kind: 'submit', username, password })
  const offered = async (title: string, detail: string) => {
    await vi.waitFor(() => expect(page.shown.model).toMatchObject({ kind: 'save', title, detail }))
  }
  // Of two attempts in a row the later counts: the vault ends up with 'one'.
  submit('Anna', 'wrong')
  submit('Anna', 'one')
  // The page is on another site when the offer comes, but the offer names a.test, and the login is
  // saved there.
  page.goTo('https://b.test/welcome')
  await offered('Save password?', 'a.test · Anna')
  page.choose({ action: 'save' })
  await vi.waitFor(() => expect(page.shown.model).toBeUndefined())
  const [login] = await vault.list()
  expect(await vault.get(login!.id, SITE)).toMatchObject({ username: 'Anna', password: 'one' })

  // The username may stand on a page of its own, or nowhere.
  page.goTo(`${SITE}/name`)
  // Without a username the offer goes to Anna, the one account saved for this site.
  submit('', 'changed')
  await offered('Update password?', 'a.test · Anna')
  // Here the name is sent by one document and the password by the next, as on sites that ask for
  // them on separate pages.
  page.say({ kind: 'username', username: 'Anna' })
  page.goTo(`${SITE}/password`)
  submit('', 'two')
  await offered('Update password?', 'a.test · Anna')
  page.choose({ action: 'never' })
  await vi.waitFor(() => expect(page.shown.model).toBeUndefined())
  expect(await vault.blockedOrigins()).toEqual([SITE])

  submit('Anna', 'three')
  await new Promise(resolve => setTimeout(resolve, 600))
  await vault.unblock(SITE)
  // The updates to 'changed' and 'two' were offered but never accepted, so 'one' is still the
  // stored password and there is nothing to offer.
  submit('Anna', 'one')
  await new Promise(resolve => setTimeout(resolve, 600))
  await settled()
  expect(page.shown.model).toBeUndefined()
})

test('a choice that the vault refuses leaves the popup open with the reason', async () => {
  await vault.save([saved('Anna')])
  const page = openPage()
  page.focus()
  await vi.waitFor(() => expect(page.accounts()).toEqual(['Anna']))
  const [login] = await vault.list()
  // Removed behind the popup's back, so the popup still lists an id that the vault no longer has,
  // and filling it must fail.
  await vault.remove(login!.id)
  page.choose({ action: 'fill', id: login!.id })
  await vi.waitFor(() => expect(page.shown.error).toBe('Could not access saved passwords. Try again.'))
  // The list is still there beside the error, so the user can choose again.
  expect(page.accounts()).toEqual(['Anna'])
})
