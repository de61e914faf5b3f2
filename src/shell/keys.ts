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

const rules: Record<'frames' | 'everywhere', KeyRule[]> = { frames: [], everywhere: [] }

/** Replaces the strokes taken before a page sees them: in frames of window pages, or in those pages too. */
export function takeKeys(where: 'frames' | 'everywhere', taken: KeyRule[]): void {
  rules[where] = taken
  changeFrameSetup({
    taken: namesByStroke([...rules.everywhere, ...rules.frames]),
    takenFromPage: namesByStroke(rules.everywhere),
  })
}

/** The first rule for a stroke wins. */
function namesByStroke(rules: KeyRule[]): Record<string, string> {
  return Object.fromEntries(rules.toReversed().map(({ stroke, name }) => [stroke.toLowerCase(), name]))
}
