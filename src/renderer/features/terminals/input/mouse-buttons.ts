/** How programs know the buttons, each with the bit by which the browser tells that it is held. */
const LEFT = { code: 0, bit: 1 }
const MIDDLE = { code: 1, bit: 4 }
const RIGHT = { code: 2, bit: 2 }
const NO_BUTTON = 3
const MOTION = 32

export function pressedButton(event: MouseEvent): number {
  return ([LEFT, MIDDLE, RIGHT][event.button]?.code ?? LEFT.code) + modifierBits(event)
}

export function movedButton(event: MouseEvent): number {
  const held = [LEFT, MIDDLE, RIGHT].find(({ bit }) => event.buttons & bit)
  return MOTION + (held?.code ?? NO_BUTTON) + modifierBits(event)
}

/** A row of the wheel. */
export function wheelButton(isUp: boolean, event: MouseEvent): number {
  return (isUp ? 64 : 65) + modifierBits(event)
}

function modifierBits({ shiftKey, altKey, ctrlKey }: MouseEvent): number {
  return (shiftKey ? 4 : 0) + (altKey ? 8 : 0) + (ctrlKey ? 16 : 0)
}
