import type { AppCommand, Keybindings } from './command-registry'

/** What these rules read of a browser's keyboard event. */
export interface KeyPress {
  key: string
  code: string
  metaKey: boolean
  ctrlKey: boolean
  altKey: boolean
  shiftKey: boolean
}

/** The press in the notation of the keybindings. */
export function eventStroke(press: KeyPress): string {
  const parts = []
  if (press.metaKey) parts.push('Meta')
  if (press.ctrlKey) parts.push('Ctrl')
  if (press.altKey) parts.push('Alt')
  if (press.shiftKey) parts.push('Shift')
  if (!isModifierKey(press.key)) parts.push(keyName(press))
  return parts.join('+')
}

/**
 * The strokes that a press counts as, first the one that was pressed. Other desktops than the Mac's keep many strokes
 * with Super for themselves, so there Control and Shift with a letter are Command with that letter, too.
 */
export function eventStrokes(press: KeyPress, place: { isMac: boolean; isTextField: boolean }): string[] {
  const { ctrlKey, shiftKey, altKey, metaKey } = press
  const letter = !place.isMac && ctrlKey && shiftKey && !altKey && !metaKey && typedLetter(press)
  const isRedo = place.isTextField && letter === 'Z'
  return letter && !isRedo ? [eventStroke(press), `Meta+${letter}`] : [eventStroke(press)]
}

/** The command of the first stroke that has one. */
export function resolveCommand(strokes: string[], bindings: Keybindings): AppCommand | null {
  for (const stroke of strokes) {
    const bound = Object.entries(bindings).find(
      ([, binding]) => binding.toLowerCase() === stroke.toLowerCase(),
    )
    if (bound) return bound[0] as AppCommand
  }
  return null
}

/** Whether a stroke may be taken from focused content: never a plain key or Shift with a key. */
export function isGlobalStroke(stroke: string): boolean {
  return /\b(Meta|Ctrl|Alt)\+/i.test(stroke)
}

export function isModifierKey(key: string): boolean {
  return key === 'Meta' || key === 'Control' || key === 'Alt' || key === 'Shift'
}

/** For a letter of another script, the Latin one on that place of an English keyboard. */
function typedLetter({ key, code }: KeyPress): string | undefined {
  if (/^[a-z]$/i.test(key)) return key.toUpperCase()
  return /^\p{L}$/u.test(key) ? /^Key([A-Z])$/.exec(code)?.[1] : undefined
}

/**
 * Letters are where the layout has them, as in the menus of every system: undoing must not be closing on a French
 * keyboard. A key that types no sign of English, or has Option held, counts as on an English keyboard.
 */
function keyName({ key, code, altKey }: KeyPress): string {
  const isOnLetterKey = /^Key[A-Z]$/.test(code) && !altKey
  if (/^[a-z]$/i.test(key) || (isOnLetterKey && /^[!-~]$/.test(key))) return key.toUpperCase()
  const physical = /^(?:Key([A-Z])|Digit([0-9]))$/.exec(code)
  if (physical) return physical[1] ?? physical[2]!
  const sign = PHYSICAL_SIGNS[code]
  if (sign) return sign
  // A stroke that ended in a blank would lose its key when the binding is trimmed.
  if (key === ' ') return 'Space'
  return key.length === 1 ? key.toUpperCase() : key
}

const PHYSICAL_SIGNS: Record<string, string> = {
  BracketLeft: '[',
  BracketRight: ']',
  Comma: ',',
  Period: '.',
  Minus: '-',
  Equal: '=',
  Slash: '/',
}
