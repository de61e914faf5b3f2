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

/** The press in the notation of the keybindings, the same on every keyboard layout. */
export function eventStroke(press: KeyPress): string {
  const parts = []
  if (press.metaKey) parts.push('Meta')
  if (press.ctrlKey) parts.push('Ctrl')
  if (press.altKey) parts.push('Alt')
  if (press.shiftKey) parts.push('Shift')
  if (!isModifierKey(press.key)) parts.push(keyName(press))
  return parts.join('+')
}

export function resolveCommand(press: KeyPress, bindings: Keybindings): AppCommand | null {
  const stroke = eventStroke(press).toLowerCase()
  const bound = Object.entries(bindings).find(([, binding]) => binding.toLowerCase() === stroke)
  return bound ? (bound[0] as AppCommand) : null
}

/** Whether a stroke may be taken from focused content: never a plain key or Shift with a key. */
export function isGlobalStroke(stroke: string): boolean {
  return /\b(Meta|Ctrl|Alt)\+/i.test(stroke)
}

export function isModifierKey(key: string): boolean {
  return key === 'Meta' || key === 'Control' || key === 'Alt' || key === 'Shift'
}

function keyName({ key, code }: KeyPress): string {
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
