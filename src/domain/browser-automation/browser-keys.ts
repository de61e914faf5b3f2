/** One event of the DevTools protocol for a key. */
export interface BrowserKeyEvent {
  type: 'keyDown' | 'keyUp'
  key: string
  code?: string
  windowsVirtualKeyCode?: number
  modifiers: number
  text?: string
  unmodifiedText?: string
}

/** The named keys that an agent can press, with the codes that Windows has for them. */
const KEY_CODES: Record<string, number> = {
  Space: 32,
  Enter: 13,
  Tab: 9,
  Escape: 27,
  Backspace: 8,
  Delete: 46,
  ArrowUp: 38,
  ArrowDown: 40,
  ArrowLeft: 37,
  ArrowRight: 39,
  Home: 36,
  End: 35,
  PageUp: 33,
  PageDown: 34,
}

const MODIFIERS: Record<string, number> = { Alt: 1, Control: 2, Meta: 4, Shift: 8 }

const KEY_TEXTS: Record<string, string> = { Enter: '\r', Space: ' ' }

/** The events of a combination such as "Shift+Tab": presses in the written order, releases in the reverse one. */
export function browserComboEvents(combination: unknown): BrowserKeyEvent[] {
  const { modifiers, key } = readCombination(String(combination))
  const held = modifiers.map((name, index) => ({
    name,
    before: bitsOf(modifiers.slice(0, index)),
    with: bitsOf(modifiers.slice(0, index + 1)),
  }))
  const modifierEvent = (type: 'keyDown' | 'keyUp', name: string, bits: number): BrowserKeyEvent => ({
    type,
    key: name,
    code: `${name}Left`,
    modifiers: bits,
  })
  return [
    ...held.map(({ name, with: bits }) => modifierEvent('keyDown', name, bits)),
    ...browserKeyEvents(key, bitsOf(modifiers)),
    ...held.toReversed().map(({ name, before }) => modifierEvent('keyUp', name, before)),
  ]
}

/** A key pressed and released. */
export function browserKeyEvents(name: string, modifiers = 0): BrowserKeyEvent[] {
  const key = {
    key: name === 'Space' ? ' ' : name,
    code: /^[a-z]$/i.test(name) ? `Key${name.toUpperCase()}` : /^\d$/.test(name) ? `Digit${name}` : name,
    windowsVirtualKeyCode: KEY_CODES[name] ?? name.toUpperCase().charCodeAt(0),
    modifiers,
  }
  const text = KEY_TEXTS[name]
  return [
    { type: 'keyDown', ...key, ...(text && { text, unmodifiedText: text }) },
    { type: 'keyUp', ...key },
  ]
}

/** A character as a person types it, whatever key it has. */
export function browserCharacterEvents(character: string): BrowserKeyEvent[] {
  return [
    { type: 'keyDown', key: character, text: character, modifiers: 0 },
    { type: 'keyUp', key: character, modifiers: 0 },
  ]
}

function readCombination(text: string): { modifiers: string[]; key: string } {
  const modifiers = text.split('+')
  const key = modifiers.pop()!
  const isKnown = Object.hasOwn(KEY_CODES, key) || (modifiers.length > 0 && /^[a-z\d]$/i.test(key))
  const areKnown = modifiers.every(name => Object.hasOwn(MODIFIERS, name))
  if (!isKnown || !areKnown || new Set(modifiers).size < modifiers.length) {
    throw new Error('Unsupported browser key.')
  }
  if (/^[cvx]$/i.test(key) && (modifiers.includes('Meta') || modifiers.includes('Control'))) {
    throw new Error('Clipboard shortcuts are not available to agents.')
  }
  return { modifiers, key }
}

function bitsOf(modifiers: readonly string[]): number {
  return modifiers.reduce((bits, name) => bits | MODIFIERS[name]!, 0)
}
