/*
 * Plays a site's passkey requests against the registered handling, with software keys in place of
 * the system's. Messages go in through openPage as a page's script would send them, and the reply
 * comes back as a result or as an exception in words. The provider and its two mocks are shared by
 * all tests and renewed before each. The tests cover who may ask, what ends a request, and which
 * answers are kept from the site.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  type AskingDocument,
  PASSKEY_CANCEL,
  PASSKEY_DOCUMENT,
  PASSKEY_REQUEST,
  type PasskeyPageRequest,
  type PasskeyProviderResult,
} from '../../domain/passkeys/passkey-messages'
import type { BrowserPage } from '../../shell/browser-page'
import { standInWindow } from '../testing/stand-in-window'
import { configureBrowserPasskeys, registerBrowserPasskeys } from './browser-passkeys'
import type { PasskeyProvider } from './passkey-provider'
import { softwarePasskeys, UNDECIDED_USER } from './testing/software-passkeys'

const registration: PasskeyPageRequest = {
  kind: 'create',
  challenge: 'AAE=',
  name: 'anna',
  displayName: 'Anna',
  userId: 'AAE=',
  algorithms: [-7],
}
/**
 * Meets the conditions for asking, so that a test can take away one at a time.
 */
const asking: AskingDocument = {
  url: 'https://example.com/in',
  origin: 'https://example.com',
  isSecure: true,
  isVisible: true,
  hasFocus: true,
  allows: { create: true, get: true },
}

const software = softwarePasskeys()
const request = vi.fn(software.request)
const cancel = vi.fn()
let provider: PasskeyProvider | undefined
// Registered once with a function, so a provider assigned later, in beforeEach or within a test,
// is the one found.
registerBrowserPasskeys(() => provider)
beforeEach(() => {
  provider = { ...software, request, cancel }
  // A reset also drops one-time answers that a failed test has left unused, but takes the
  // implementation with them, so it is set again.
  request.mockReset().mockImplementation(software.request)
  cancel.mockReset()
})

/** A browser page whose site asks for passkeys. */
function openPage({ focused = true, shown = true } = {}) {
  const { caller, close } = standInWindow(1)
  const page = { window: caller.window, state: { focused } } as unknown as BrowserPage
  const passkeys = configureBrowserPasskeys(page, () => shown)
  // Sends one script message. Unless told otherwise it comes from the top frame, and its reply is
  // ignored.
  const say = (name: string, value?: unknown, top = true, reply = (_value: unknown) => {}) =>
    passkeys.hear({ type: 'script', name, value, top, reply })
  return {
    closeWindow: close,
    close: passkeys.cancel,
    say,
    /** Gives the result, or the exception in words. */
    async ask(changes: object = {}, document: object = {}, top = true, id = 'one') {
      // The id "one" is what the cancelling messages below refer to.
      const call = { id, request: { ...registration, ...changes }, document: { ...asking, ...document } }
      const answer = await new Promise<unknown>(resolve => say(PASSKEY_REQUEST, call, top, resolve))
      const { reply } = answer as { reply: { result?: PasskeyProviderResult; error?: Error } }
      return reply.result ?? `${reply.error?.name}: ${reply.error?.message}`
    },
  }
}

const NOT_ALLOWED = 'NotAllowedError: The document security policy does not allow this passkey request.'
const FAILED = 'NotAllowedError: The system could not complete this passkey request.'
const CANCELLED = 'AbortError: Passkey request canceled because its page changed or the request ended.'

test('the system is asked only for a page that its user has in front of them', async () => {
  const page = openPage()
  expect(await page.ask({}, {}, false)).toBe(
    'NotAllowedError: Passkeys are available only in a top-level Quillfen browser page.',
  )
  // Each variant spoils one condition of the document, and the answer is the same for all, so a
  // site does not learn which one failed. An opaque origin is written as "null".
  for (const document of [
    { isSecure: false },
    { isVisible: false },
    { hasFocus: false },
    { allows: { create: false, get: true } },
    { origin: 'null' },
  ]) {
    expect(await page.ask({}, document)).toBe(NOT_ALLOWED)
  }
  // Its document may believe otherwise while an agent acts there.
  expect(await openPage({ focused: false }).ask()).toBe(NOT_ALLOWED)
  // Here the document still claims focus and visibility, and what the application knows of the
  // page overrules it.
  expect(await openPage({ shown: false }).ask()).toBe(NOT_ALLOWED)
  page.closeWindow()
  expect(await page.ask()).toBe('NotAllowedError: Browser window is unavailable.')
  provider = { ...provider!, status: () => 'entitlement-required' }
  expect(await openPage().ask()).toMatch(/^NotSupportedError: This build requires/)
  // Covers all the refusals above: none of them got as far as the provider.
  expect(request).not.toHaveBeenCalled()
})

test('a request ends with its document, its page, its time or when the site gives it up', async () => {
  // Asked with this name, a request is still open when its end comes.
  const undecided = { name: UNDECIDED_USER }
  const page = openPage()
  const ends = {
    'given up': () => page.say(PASSKEY_CANCEL, 'one'),
    'another document': () => page.say(PASSKEY_DOCUMENT),
    closed: () => page.close(),
  }
  for (const end of Object.values(ends)) {
    request.mockClear()
    const asked = page.ask(undecided)
    // The end has to meet a request the provider already has; the case at the bottom covers one
    // that comes sooner.
    await vi.waitFor(() => expect(request).toHaveBeenCalled())
    // Only one request may be active at a time, across pages too.
    expect(await openPage().ask()).toBe('NotAllowedError: Another passkey request is active.')
    // Three messages that must not end it: the right id from another page, another id from the
    // right page, and a new document in a frame that is not the top one.
    openPage().say(PASSKEY_CANCEL, 'one')
    page.say(PASSKEY_CANCEL, 'two')
    page.say(PASSKEY_DOCUMENT, undefined, false)
    expect(cancel).not.toHaveBeenCalled()
    end()
    expect(await asked).toBe(CANCELLED)
    expect(cancel).toHaveBeenCalledOnce()
    // Each round expects exactly one call, so the count starts anew.
    cancel.mockClear()
  }
  // No message ends this one, only its time. The policy raises a timeout of 0 to 1000 ms, so the
  // request has a moment to run.
  expect(await page.ask({ ...undecided, timeout: 0 })).toBe(CANCELLED)

  // One that ends before the system has been asked never gets there.
  request.mockClear()
  // The request is sent before ask first waits, so the cancelling message follows it directly.
  const early = page.ask(undecided)
  page.say(PASSKEY_CANCEL, 'one')
  expect(await early).toBe(CANCELLED)
  expect(request).not.toHaveBeenCalled()
})

test('an answer that is not for the request reaches no site', async () => {
  const page = openPage()
  // An unaltered answer gets through, which shows that the software keys meet the checks.
  const created = (await page.ask({ extensions: { credProps: true } })) as PasskeyProviderResult
  expect(created).toMatchObject({ kind: 'create', publicKeyAlgorithm: -7, credProps: { rk: true } })

  // Alters one member of a genuine answer, decoded from base64 and encoded again. It holds for the
  // next request only; the one after gets the usual answer.
  const changed = (member: keyof PasskeyProviderResult, change: (bytes: Buffer) => Buffer | string) =>
    request.mockImplementationOnce(async text => {
      const answer = JSON.parse(await software.request(text, {} as never))
      const bytes = Buffer.from(answer[member], 'base64')
      return JSON.stringify({ ...answer, [member]: Buffer.from(change(bytes)).toString('base64') })
    })
  // Latin-1 maps each byte to one character and back, so binary data survives the text
  // replacement.
  const replaced = (from: string, to: string) => (bytes: Buffer) =>
    Buffer.from(bytes.toString('latin1').replace(from, to), 'latin1')
  const withByte = (index: number, byte: number) => (bytes: Buffer) => bytes.fill(byte, index, index + 1)

  // Authenticator data begins with 32 bytes of hash over the relying party ID, so changing byte 0
  // makes it another site's. Byte 32 holds the flags: 0x04 says verified but not present, 0x01
  // present but not verified. Its shortest form has 37 bytes, and 36 is one too few.
  const faults: [PasskeyProviderResult['kind'], ...Parameters<typeof changed>][] = [
    ['create', 'clientDataJSON', replaced('webauthn.create', 'webauthn.get')],
    ['create', 'clientDataJSON', replaced('example.com', 'example.org')],
    ['create', 'clientDataJSON', replaced('AAE', 'AAI')],
    ['create', 'id', bytes => bytes.subarray(1)],
    // Another algorithm, and a point that is not on the curve.
    ['create', 'attestationObject', replaced('\x01\x02\x03\x26', '\x01\x02\x03\x27')],
    ['create', 'attestationObject', bytes => bytes.fill(1, -8)],
    ['get', 'authenticatorData', withByte(0, 0)],
    ['get', 'authenticatorData', withByte(32, 0x04)],
    ['get', 'authenticatorData', withByte(32, 0x01)],
    ['get', 'authenticatorData', bytes => bytes.subarray(0, 36)],
  ]
  for (const [kind, ...change] of faults) {
    changed(...change)
    // Verification is required so that the answer with flag 0x01 alone must fail. The site gets
    // one general message, whichever check refused.
    expect(await page.ask({ kind, userVerification: 'required' })).toBe(FAILED)
  }
  // An exception the provider reports itself reaches the site with its own name and message.
  request.mockResolvedValueOnce('{"error":"InvalidStateError","message":"Known already."}')
  expect(await page.ask()).toBe('InvalidStateError: Known already.')
  // The same sign-in with an unaltered answer succeeds, so requiring verification is not what
  // fails the cases above.
  expect(await page.ask({ kind: 'get', userVerification: 'required' })).toMatchObject({ kind: 'get' })
})
