import type { Protocol } from 'devtools-protocol'
import { isModifierKey } from '../../domain/shortcuts/command-stroke'
import type { EditAction } from '../menu-item'
import type { HeldKey } from '../page/frame-report'
import { SENT_AHEAD_MS } from '../page/wall-time'

export type KeyEvent = Protocol.Input.DispatchKeyEventRequest

/** No button of the mouse is let go of. A page hears nothing of that. */
export const NOTHING = { type: 'mouseReleased', x: 0, y: 0, button: 'none' } as const

const [ALT, CTRL, META, SHIFT] = [1, 2, 4, 8]

/** With Command. */
const MAC_EDITS: Record<string, EditAction> = {
  A: 'selectAll',
  C: 'copy',
  V: 'paste',
  'Shift+V': 'pasteAndMatchStyle',
  X: 'cut',
  Z: 'undo',
  'Shift+Z': 'redo',
}

/**
 * A key as the shell sends it. So old is none of the user's own, and documents tell by that what has been sent. On a Mac
 * the menu of the system does what these keys edit, and it hears of none that was not pressed.
 */
export function sentKey(event: KeyEvent): KeyEvent {
  const { type, key = '', modifiers = 0 } = event
  const hasCommand = process.platform === 'darwin' && type !== 'keyUp' && (modifiers & ~SHIFT) === META
  const edit = hasCommand && MAC_EDITS[(modifiers & SHIFT ? 'Shift+' : '') + key.toUpperCase()]
  return { ...event, timestamp: 0, ...(edit && { commands: [edit] }) }
}

/** The clocks of this process and of Chromium began together, whatever the computer's has been set to since. */
export function sentToSite(event: KeyEvent, aheadMs = SENT_AHEAD_MS): KeyEvent {
  const time = performance.timeOrigin + performance.now()
  return { ...event, timestamp: (time + aheadMs) / 1000 }
}

/** Whether a key may stand for a command. */
export function isStroke({ type, key, modifiers }: HeldKey): boolean {
  const isModified = (modifiers & (ALT | CTRL | META)) !== 0 && !isModifierKey(key)
  return type === 'keydown' && (isModified || /^(?:Escape|F\d+)$/.test(key))
}

export function typedAgainInSite(key: HeldKey): KeyEvent {
  return sentToSite(typedAgain(key), 2 * SENT_AHEAD_MS)
}

/** A key that was held back from the user. On a Mac, Option types signs, too. */
export function typedAgain({ type, key, code, keyCode, location, modifiers, repeat }: HeldKey): KeyEvent {
  const typing = process.platform === 'darwin' ? SHIFT | ALT : SHIFT
  const isText = key.length === 1 && (modifiers & ~typing) === 0
  const text = key === 'Enter' ? '\r' : isText ? key : undefined
  return sentKey({
    type: type === 'keyup' ? 'keyUp' : text ? 'keyDown' : 'rawKeyDown',
    key,
    code,
    windowsVirtualKeyCode: keyCode,
    location,
    modifiers,
    autoRepeat: repeat,
    text: type === 'keydown' ? text : undefined,
  })
}
