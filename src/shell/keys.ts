import type { AppWindow } from './app-window'
import { createEvent } from './subscription'
import { changeFrameSetup } from './window/frame-scripts'

/** A stroke such as "Meta+Shift+P", with the name that its presses are reported by. */
export interface KeyRule {
  stroke: string
  name: string
}

/** Emitted by the windows. */
export const strokeTaken = createEvent<{ window: AppWindow; name: string }>()
export const modifierMoved = createEvent<{ window: AppWindow; press: boolean; key: string }>()

export const taken = strokeTaken.on

/** Presses and releases of modifiers; a press of any other key has the key "". */
export const modifiers = modifierMoved.on

/** Settles when no key has been pressed in any window for so long. */
export function pauseInTyping(pauseMs: number): Promise<void> {
  return new Promise(resolve => {
    const stop = modifierMoved.on(() => timer.refresh())
    const timer = setTimeout(() => {
      stop()
      resolve()
    }, pauseMs)
  })
}

/** Replaces the strokes that are taken before a frame inside a window's page sees them. */
export function takeKeys(rules: KeyRule[]): void {
  changeFrameSetup({ taken: namesByStroke(rules) })
}

/** The first rule for a stroke wins. */
export function namesByStroke(rules: KeyRule[]): Record<string, string> {
  return Object.fromEntries(rules.toReversed().map(({ stroke, name }) => [stroke.toLowerCase(), name]))
}
