import { setTimeout as sleep } from 'node:timers/promises'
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
const modifierMoved = createEvent<{ window: AppWindow; press: boolean; key: string }>()

export const taken = strokeTaken.on

/** Presses and releases of modifiers; a press of any other key has the key "". */
export const modifiers = modifierMoved.on

let pressedAt = Number.NEGATIVE_INFINITY

export function tellModifiers(window: AppWindow, press: boolean, key: string): void {
  pressedAt = performance.now()
  modifierMoved.emit({ window, press, key })
}

/** Settles when no key has been pressed in any window for so long. */
export async function pauseInTyping(pauseMs: number): Promise<void> {
  const restMs = pressedAt + pauseMs - performance.now()
  if (restMs <= 0) return
  await sleep(restMs)
  await pauseInTyping(pauseMs)
}

/** Replaces the strokes that are taken before a frame inside a window's page sees them. */
export function takeKeys(rules: KeyRule[]): void {
  changeFrameSetup({ taken: namesByStroke(rules) })
}

/** The first rule for a stroke wins. */
export function namesByStroke(rules: KeyRule[]): Record<string, string> {
  return Object.fromEntries(rules.toReversed().map(({ stroke, name }) => [stroke.toLowerCase(), name]))
}
