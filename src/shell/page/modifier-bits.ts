/**
 * Packs an event's modifier keys into one number and unpacks them; a name's place here is its bit.
 */
const MODIFIERS = ['altKey', 'ctrlKey', 'metaKey', 'shiftKey'] as const

type Modifiers = Pick<KeyboardEvent, (typeof MODIFIERS)[number]>

/** As the protocol counts them. */
export function modifierBits(event: Modifiers): number {
  // Control with Shift gives 2 + 8 = 10.
  return MODIFIERS.reduce((sum, name, bit) => sum + (event[name] ? 1 << bit : 0), 0)
}

export function pressedModifiers(bits: number): Modifiers {
  const isPressed = (bit: number) => (bits & (1 << bit)) !== 0
  return { altKey: isPressed(0), ctrlKey: isPressed(1), metaKey: isPressed(2), shiftKey: isPressed(3) }
}
