/** What a real keyboard with the US layout sends for one key. */
export interface Key {
  code: string
  key: string
  windowsVirtualKeyCode: number
  /** What the key types. */
  text?: string
}

/**
 * Each modifier has a bit of its own, so the flags of held keys add up: Control with Shift is 10.
 */
export const MODIFIER_FLAGS: Record<string, number> = { Alt: 1, Control: 2, Meta: 4, Shift: 8 }

const MODIFIERS = [
  named('Alt', 18, 'AltLeft'),
  named('Control', 17, 'ControlLeft'),
  named('Meta', 91, 'MetaLeft'),
  named('Shift', 16, 'ShiftLeft'),
]

/**
 * Only Enter types something here. F1 to F12 take the codes from 112 to 123.
 */
const NAMED = [
  { ...named('Enter', 13), text: '\r' },
  named('Tab', 9),
  named('Backspace', 8),
  named('Escape', 27),
  named('PageUp', 33),
  named('PageDown', 34),
  named('End', 35),
  named('Home', 36),
  named('ArrowLeft', 37),
  named('ArrowUp', 38),
  named('ArrowRight', 39),
  named('ArrowDown', 40),
  named('Insert', 45),
  named('Delete', 46),
  ...Array.from({ length: 12 }, (_, index) => named(`F${index + 1}`, 112 + index)),
]

/** Each typing key with what it types alone and with Shift. */
const TYPING: [code: string, plain: string, shifted: string, virtualKey: number][] = [
  ...[...'abcdefghijklmnopqrstuvwxyz'].map(letter => typing(`Key${letter.toUpperCase()}`, letter)),
  ...[...'0123456789'].map((digit, index) => typing(`Digit${digit}`, digit, ')!@#$%^&*('[index])),
  ['Space', ' ', ' ', 32],
  ['Semicolon', ';', ':', 186],
  ['Equal', '=', '+', 187],
  ['Comma', ',', '<', 188],
  ['Minus', '-', '_', 189],
  ['Period', '.', '>', 190],
  ['Slash', '/', '?', 191],
  ['Backquote', '`', '~', 192],
  ['BracketLeft', '[', '{', 219],
  ['Backslash', '\\', '|', 220],
  ['BracketRight', ']', '}', 221],
  ['Quote', "'", '"', 222],
]

/** The key with a name such as "KeyW", "Enter" or "Control". */
export function findKey(name: string, isShifted: boolean): Key {
  // These go by either name, "Control" as well as "ControlLeft", and stay the same with Shift.
  // Typing keys are found by their code alone: "KeyW" is one, "w" is not.
  const special = [...MODIFIERS, ...NAMED].find(({ key, code }) => key === name || code === name)
  if (special) return special
  const row = TYPING.find(([code]) => code === name)
  if (!row) throw new Error(`There is no key "${name}".`)
  const [code, plain, shifted, windowsVirtualKeyCode] = row
  const text = isShifted ? shifted : plain
  // Shift changes what is typed but not the virtual key: "KeyW" gives "w" or "W", and 87 both
  // times.
  return { code, key: text, text, windowsVirtualKeyCode }
}

/** The stroke that types a character, undefined when no key of the layout does. */
export function strokeFor(character: string): string | undefined {
  if (character === '\n') return 'Enter'
  if (character === '\t') return 'Tab'
  // The plain column goes first, as a blank stands in both and needs no Shift. "&" is only in the
  // second, and gives "Shift+Digit7".
  const plain = TYPING.find(row => row[1] === character)
  if (plain) return plain[0]
  const shifted = TYPING.find(row => row[2] === character)
  return shifted && `Shift+${shifted[0]}`
}

function named(key: string, windowsVirtualKeyCode: number, code = key): Key {
  return { code, key, windowsVirtualKeyCode }
}

function typing(
  code: string,
  plain: string,
  shifted = plain.toUpperCase(),
): [string, string, string, number] {
  // The code of the capital is the virtual key for letters and digits alone, 65 for "a" and 55 for
  // "7". For ";" it would be 59 instead of 186, so the table spells out the other keys.
  return [code, plain, shifted, plain.toUpperCase().charCodeAt(0)]
}
