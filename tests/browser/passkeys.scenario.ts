import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import {
  generateAuthenticationOptions,
  generateRegistrationOptions,
  verifyAuthenticationResponse,
  verifyRegistrationResponse,
} from '@simplewebauthn/server'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ALTERING_USER, UNDECIDED_USER } from '../../src/main/passkeys/testing/software-passkeys'
import type { AppOptions } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

/** Whose security key is plugged in. */
let keyHolder: DrivenWindow | undefined

const server = createServer(async (request, response) => {
  // The frame is loaded again by adding a "?" to its address; without it, `/framed?` is served
  // like `/framed`.
  const url = request.url!.replace('?', '')
  // The answer is held until the key is plugged in. The page asks with a synchronous request, so
  // its own call goes on only after that.
  if (url === '/plug-in') await keyHolder?.plugSecurityKeyIn()
  response.setHeader('content-type', 'text/html')
  // A strict site, and what others have written at a site's own address.
  const policy = { '/strict': "default-src 'none'", '/upload': 'sandbox allow-scripts' }[url]
  // Sandboxing without `allow-same-origin` gives `/upload` an opaque origin, so it does not count
  // as the site at whose address it lies.
  if (policy) response.setHeader('content-security-policy', policy)
  // The empty list forbids the creation of passkeys even to the page itself.
  if (url === '/barred') response.setHeader('permissions-policy', 'publickey-credentials-create=()')
  const frame = `<iframe src="http://127.0.0.1:${port()}/framed"></iframe>`
  const ask = `<script>
    navigator.credentials.get({ publicKey: { challenge: new Uint8Array(9) } })
      .catch(({ name }) => parent.postMessage({ name, hasBridge: '__quillfenPasskeys' in window }, '*'))
  </script>`
  const body = { '/frame': frame, '/framed': ask }[url] ?? 'Welcome'
  response.end(`<title>${url}</title>${body}`)
})
/**
 * A function, because the server has no address until it listens.
 */
const port = () => (server.address() as AddressInfo).port
const build = mkdtempSync(join(tmpdir(), 'quillfen-passkeys-'))
const rpID = 'localhost'
let origin: string
/** On a system that has passkeys. */
let browser: Awaited<ReturnType<typeof startBrowser>>

// The port is part of the origin, so the server comes first. The build runs to its end before the
// hook does, and a failing build throws here.
beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, resolve))
  origin = `http://localhost:${port()}`
  execFileSync(process.execPath, [fileURLToPath(new URL('passkeys/build.mjs', import.meta.url)), build])
})
// Needs the program that the hook before it has built.
beforeAll(async () => {
  browser = await startBrowser({ program: join(build, 'dist/app/core/core.js') })
})
afterAll(() => {
  server.close()
  rmSync(build, { recursive: true })
})

/** The application with a browser page, which a pane seems to show. */
async function startBrowser(options?: AppOptions) {
  const app = await launchApp(options)
  const window = await connectedWindow(app)
  const id = crypto.randomUUID()
  // Writes a call as source text, with its arguments as JSON: `ask('setBrowserViewVisible', id,
  // true)` becomes `quilfen.setBrowserViewVisible("…",true)`.
  const ask = (member: string, ...words: unknown[]) =>
    window.evaluate(`quilfen.${member}(${words.map(word => JSON.stringify(word)).join()})`)
  await window.evaluate(`{
    const pane = document.createElement('div')
    pane.style.cssText = 'position: fixed; inset: 100px; anchor-name: --browser-${id}'
    document.documentElement.append(pane)
  }`)
  // A new service ID for each start keeps the page's scope apart from that of other starts.
  const scope = { serviceId: crypto.randomUUID(), browserProfileId: null, local: true }
  await ask('createBrowserView', id, 'about:blank', { x: 100, y: 100, width: 600, height: 400 }, scope)
  await ask('setBrowserViewVisible', id, true)
  return {
    app,
    status: () => ask('browserPasskeyStatus'),
    // Only navigates. It suits addresses where no page of the site is to be waited for, as `open`
    // does.
    load: (url: string) => ask('navigateBrowserView', id, url),
    // Navigates, then waits until the page has the keyboard, which the presses in it need.
    async open(path: string): Promise<DrivenWindow> {
      await ask('navigateBrowserView', id, origin + path)
      await ask('focusBrowserView', id)
      const site = await app.embedded('webview', origin + path)
      await site.waitUntil('document.hasFocus()')
      // Makes an outcome comparable as text: success gives an empty string, and an exception its
      // name and message, as in "AbortError: …". It is a global of the document, so it is set
      // after each navigation.
      await site.evaluate(`void (exception = call => call.then(() => '', String))`)
      return site
    },
  }
}

const registrationOptions = (userName: string, relyingParty = rpID) =>
  generateRegistrationOptions({ rpName: 'A site', rpID: relyingParty, userName })

/**
 * Chromium looks for keys only after it has read the request, and the shell keeps those of a test from it until then. So
 * the request itself has the key plugged in.
 */
const withKey = (call: string) => `(() => {
  const { credentials } = navigator
  const plugIn = name => ({ publicKey }) => credentials[name]({
    get publicKey() {
      const request = new XMLHttpRequest()
      request.open('GET', '/plug-in', false)
      request.send()
      return publicKey
    },
  })
  return (navigator => ${call})({ credentials: { create: plugIn('create'), get: plugIn('get') } })
})()`

/** A call of the site, in its own words. */
const create = (options: object, signal = 'undefined') => `navigator.credentials.create({
  signal: ${signal},
  publicKey: PublicKeyCredential.parseCreationOptionsFromJSON(${JSON.stringify(options)})
})`
const get = (options: object) => `navigator.credentials.get({
  publicKey: PublicKeyCredential.parseRequestOptionsFromJSON(${JSON.stringify(options)})
})`

/** The site's server trusts nothing that comes from a browser. */
async function registerAndSignIn(site: DrivenWindow, ask = (call: string) => call): Promise<void> {
  // Verification of the user is not demanded, so an authenticator that merely notices a press is
  // accepted too.
  const expected = { expectedOrigin: origin, expectedRPID: rpID, requireUserVerification: false }
  // The press comes first, as each call needs one of its own. `ask` can wrap the call, for
  // instance with `withKey`, and `toJSON` turns the credential into plain data that can leave the
  // page.
  const answer = async (call: string) => {
    await site.press('Enter')
    return site.evaluate<never>(`${ask(call)}.then(credential => credential.toJSON())`)
  }

  const registering = await registrationOptions('anna')
  const { verified, registrationInfo } = await verifyRegistrationResponse({
    response: await answer(create(registering)),
    expectedChallenge: registering.challenge,
    ...expected,
  })
  expect(verified).toBe(true)

  const { credential } = registrationInfo!
  // Allows just the credential made above, so the sign-in proves that this one was kept and can be
  // used.
  const signingIn = await generateAuthenticationOptions({ rpID, allowCredentials: [credential] })
  const signIn = await verifyAuthenticationResponse({
    response: await answer(get(signingIn)),
    expectedChallenge: signingIn.challenge,
    credential,
    ...expected,
  })
  expect(signIn.verified).toBe(true)
}

test('a site registers and signs in with a passkey of the system', async () => {
  expect(await browser.status()).toBe('ready')
  const site = await browser.open('/strict')
  await registerAndSignIn(site)
  // The view covers the bytes 2 and 3 of a buffer of four, which are "AgM" in base64url. Were the
  // whole buffer read instead, the challenge would be "AQIDBA".
  const partOfBuffer = await site.evaluate<string>(`navigator.credentials.get({
    publicKey: { challenge: new Uint8Array([1, 2, 3, 4]).subarray(1, 3) }
  }).then(({ response }) => new TextDecoder().decode(response.clientDataJSON))`)
  expect(JSON.parse(partOfBuffer)).toMatchObject({ challenge: 'AgM' })

  // Security keys stay with Chromium.
  keyHolder = await browser.open('/')
  await keyHolder.press('Enter')
  const options = await registrationOptions('anna')
  // The selection stands after the spread, so it replaces the one that the library has put into
  // the options.
  const onKey = { ...options, authenticatorSelection: { authenticatorAttachment: 'cross-platform' } }
  const attachment = keyHolder.evaluate(`${withKey(create(onKey))}.then(key => key.authenticatorAttachment)`)
  expect(await attachment).toBe('cross-platform')
})

test('whatever a site says of itself, it gets no more than its own passkeys', async () => {
  const site = await browser.open('/')
  const exception = async (userName: string, relyingParty?: string) =>
    site.evaluate(`exception(${create(await registrationOptions(userName, relyingParty))})`)
  expect(await exception(ALTERING_USER)).toBe(
    'NotAllowedError: The system could not complete this passkey request.',
  )
  const foreign =
    'SecurityError: The relying party ID must belong to this website and cannot be a public suffix.'
  // `example.com` is no part of the host `localhost`, so the page may not ask in its name.
  expect(await exception('anna', 'example.com')).toBe(foreign)

  // The second challenge has one byte more than 65536. The three calls fail with a TypeError about
  // their input, so none of them is taken for the request of a user.
  const calls = await site.evaluate(`Promise.all([
    { challenge: 'text' },
    { challenge: new Uint8Array(65537) },
    { challenge: new Uint8Array(9), allowCredentials: [{ type: 'password', id: new Uint8Array(9) }] },
  ].map(publicKey => exception(navigator.credentials.get({ publicKey }))))`)
  expect(calls).toEqual([
    'TypeError: Expected a BufferSource.',
    'TypeError: Passkey input is too large.',
    'TypeError: Unsupported credential type.',
  ])

  // The page sends the event of a request by itself and claims to be another document. The refusal
  // shows that this claim does not decide whose passkeys are asked for.
  const forged = JSON.stringify({
    id: 'forged',
    request: { kind: 'get', challenge: 'AAAA', rpId: 'example.com' },
    document: { url: 'https://example.com/', origin: 'https://example.com', isSecure: true },
  })
  // The detail of the event is itself JSON text, so it is turned into a string literal once more
  // for the source. The listener is added before the event is sent, so the reply cannot be missed.
  const reply = await site.evaluate(`new Promise(resolve => {
    addEventListener('browser-passkeys:reply', ({ detail }) => resolve(JSON.parse(detail).reply.error))
    dispatchEvent(new CustomEvent('browser-passkeys:request', { detail: ${JSON.stringify(forged)} }))
  })`)
  expect(reply).toMatchObject({ name: 'SecurityError' })

  for (const path of ['/upload', '/barred']) {
    const barred = await browser.open(path)
    expect(await barred.evaluate(`exception(${create(await registrationOptions('anna'))})`)).toBe(
      'NotAllowedError: The document security policy does not allow this passkey request.',
    )
  }
  const outer = await browser.open('/frame')
  // The frame may have sent its message before anyone listened. Loading it again after the
  // listener is there brings a second one.
  const heard = await outer.evaluate(`new Promise(resolve => {
    addEventListener('message', ({ data }) => resolve(data))
    document.querySelector('iframe').src += '?'
  })`)
  expect(heard).toEqual({ name: 'NotAllowedError', hasBridge: false })
})

test('a request stays open until the site gives it up or leaves, and holds up all others', async () => {
  const site = await browser.open('/')
  const undecided = await registrationOptions(UNDECIDED_USER)
  // The first call is not awaited when the second starts, so both are open at once. The second
  // must fail by itself, while the first ends only with the abort. `abort.signal` is passed as
  // source text and looked up in the page.
  const both = await site.evaluate(`(async () => {
    const abort = new AbortController()
    const first = exception(${create(undecided, 'abort.signal')})
    const second = await exception(${create(await registrationOptions('anna'))})
    abort.abort()
    return [await first, second]
  })()`)
  expect(both).toEqual([
    'AbortError: Passkey request canceled.',
    'NotAllowedError: Another passkey request is active.',
  ])
  // A new page can register at once, so the aborted request no longer holds up others.
  await registerAndSignIn(await browser.open('/next'))
})

test('the system stops asking when the site is left, whatever comes next', async () => {
  const { app, open, load } = browser
  const undecided = await registrationOptions(UNDECIDED_USER)
  const ends = {
    'another document': () => open('/next'),
    'one without passkeys': () => load(`http://0.0.0.0:${port()}/`),
    'an error': () => load('http://no-such-host.invalid/').catch(() => {}),
    'the end of the application': () => app.process.kill('SIGINT'),
  }
  for (const end of Object.values(ends)) {
    const site = await open('/')
    // Emptied in each round, or the message of the round before would satisfy the wait below.
    app.output = ''
    // Not waited for, because this request does not end by itself.
    await site.evaluate(`void exception(${create(undecided)})`)
    await end()
    await expect.poll(() => app.output).toContain('passkeys: cancelled')
  }
  expect(await app.exited).toBe(0)
})

test("where the system has none, Chromium's own calls reach a security key, once for each press", async () => {
  const { status, open } = await startBrowser()
  expect(await status()).toBe('unsupported')
  const site = await open('/')
  expect(await site.evaluate(`'__quillfenPasskeys' in window`)).toBe(false)
  keyHolder = site
  // Evaluated without a press before it. It fails at first, and again after `registerAndSignIn`,
  // whose two presses have been used up by its own two calls.
  const signIn = `exception(${withKey(get({ challenge: 'AAAA' }))})`
  expect(await site.evaluate(signIn)).toMatch('NotAllowedError')
  await registerAndSignIn(site, withKey)
  expect(await site.evaluate(signIn)).toMatch('NotAllowedError')
})
