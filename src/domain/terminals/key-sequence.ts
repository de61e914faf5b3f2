import type { KeyPress } from '../shortcuts/command-stroke'

const ESC = '\x1b'

const CURSOR_KEYS: Record<string, string> = {
  ArrowUp: 'A',
  ArrowDown: 'B',
  ArrowRight: 'C',
  ArrowLeft: 'D',
  Home: 'H',
  End: 'F',
}

const EDITING_KEYS: Record<string, number> = { Insert: 2, Delete: 3, PageUp: 5, PageDown: 6 }

const FUNCTION_KEYS: Record<string, string> = {
  F1: 'OP',
  F2: 'OQ',
  F3: 'OR',
  F4: 'OS',
  F5: '[15~',
  F6: '[17~',
  F7: '[18~',
  F8: '[19~',
  F9: '[20~',
  F10: '[21~',
  F11: '[23~',
  F12: '[24~',
}

/** With the Command key alone. */
const COMMAND_KEYS: Record<string, string> = {
  Backspace: '\x15',
  ArrowLeft: `${ESC}[H`,
  ArrowRight: `${ESC}[F`,
}

/** With Control, besides the letters. */
const CONTROL_SIGNS: Record<string, string> = {
  ' ': '\0',
  '@': '\0',
  '[': ESC,
  '\\': '\x1c',
  ']': '\x1d',
  '^': '\x1e',
  _: '\x1f',
  '/': '\x1f',
  '?': '\x7f',
  2: '\0',
  3: ESC,
  4: '\x1c',
  5: '\x1d',
  6: '\x1e',
  7: '\x1f',
  8: '\x7f',
}

/** What a program in a terminal expects for a key. Null leaves the key to the page and its text input. */
export function terminalKeySequence(press: KeyPress, applicationCursor: boolean): string | null {
  const { key, shiftKey, altKey, ctrlKey, metaKey } = press
  const modifiers = (shiftKey ? 1 : 0) + (altKey ? 2 : 0) + (ctrlKey ? 4 : 0)
  if (metaKey) return modifiers === 0 ? (COMMAND_KEYS[key] ?? null) : null

  const cursorKey = CURSOR_KEYS[key]
  if (cursorKey) {
    if (modifiers > 0) return `${ESC}[1;${modifiers + 1}${cursorKey}`
    return ESC + (applicationCursor ? 'O' : '[') + cursorKey
  }
  const editingKey = EDITING_KEYS[key]
  if (editingKey) return `${ESC}[${editingKey}${modifiers > 0 ? `;${modifiers + 1}` : ''}~`
  const functionKey = FUNCTION_KEYS[key]
  if (functionKey) return ESC + functionKey

  switch (key) {
    case 'Enter':
      return shiftKey && !altKey && !ctrlKey ? `${ESC}\r` : '\r'
    case 'Backspace':
      return altKey ? `${ESC}\x7f` : '\x7f'
    case 'Tab':
      return shiftKey ? `${ESC}[Z` : '\t'
    case 'Escape':
      return ESC
  }
  if (ctrlKey && altKey) {
    // Some systems report AltGr, which types signs, as these two.
    return /^[a-z]$/i.test(key) ? ESC + controlCharacter(press) : null
  }
  if (ctrlKey) return controlCharacter(press)
  return altKey && key.length === 1 ? ESC + key : null
}

function controlCharacter(press: KeyPress): string | null {
  const letter = keyLetter(press)
  return letter ? String.fromCharCode(letter.charCodeAt(0) - 64) : (CONTROL_SIGNS[press.key] ?? null)
}

/** The Latin letter that a key types, or the one on that place of an English keyboard where it types none. */
function keyLetter({ key, code }: KeyPress): string | null {
  if (/^[a-z]$/i.test(key)) return key.toUpperCase()
  return /^Key([A-Z])$/.exec(code)?.[1] ?? null
}
