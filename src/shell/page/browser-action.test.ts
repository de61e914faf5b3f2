/*
 * Checks, by platform and held modifiers, which keys stay with typing and editing and which are
 * kept from Chromium. Each row gives the keys expected to pass and those expected to be kept, and
 * every key is put to both predicates as a made-up press.
 */
import { expect, test, vi } from 'vitest'

/** Where a French keyboard has letters in the place of others. */
const FRENCH: Record<string, string> = { a: 'KeyQ', q: 'KeyA', z: 'KeyW', w: 'KeyZ', m: 'Semicolon' }

class Press {
  constructor(held: string, key: string) {
    const has = (sign: string) => held.includes(sign)
    // On the French layout "a" gives KeyQ, while "b" is not listed and gives KeyB. Digits and
    // signs get an empty code.
    const code = FRENCH[key] ?? (/^[a-z]$/.test(key) ? `Key${key.toUpperCase()}` : '')
    Object.assign(this, { type: 'keydown', key, code, shiftKey: false })
    Object.assign(this, { metaKey: has('⌘'), ctrlKey: has('⌃'), altKey: has('⌥') })
  }
}

const LETTERS = 'abcdefghijklmnopqrstuvwxyz'
const DIGITS = '0123456789'

test.each([
  ['MacIntel', '⌥', `${LETTERS + DIGITS}@[]{}|\\`, ''],
  ['MacIntel', '⌃', LETTERS, DIGITS],
  ['MacIntel', '⌘', 'acvxz', `bdefghijklmnopqrstuwy${DIGITS}`],
  ['MacIntel', '⌥⌘', '', LETTERS + DIGITS],
  ['MacIntel', '⌃⌘', ' ', `fq${DIGITS}`],
  ['Linux x86_64', '⌥', '', LETTERS + DIGITS],
  ['Linux x86_64', '⌃', 'acvxyz', `bdefghijklmnopqrstuw${DIGITS}`],
  ['Linux x86_64', '⌘', '', LETTERS + DIGITS],
])(
  'on %s, keys with %s either type and edit or are kept from Chromium',
  async (platform, held, typed, kept) => {
    // The set of editing strokes is built for one platform as its module loads, so each row needs
    // a fresh import after the stubs.
    vi.resetModules()
    vi.stubGlobal('navigator', { platform })
    vi.stubGlobal('KeyboardEvent', Press)
    const { isBrowserAction, isReservedStroke } = await import('./browser-action')
    const isKept = (key: string) =>
      [isBrowserAction, isReservedStroke].some(keeps => keeps(new Press(held, key) as Event))
    // Comparing lists instead of booleans makes a failure name the keys at fault.
    expect([...typed].filter(isKept)).toEqual([])
    expect([...kept].filter(key => !isKept(key))).toEqual([])
  },
)
