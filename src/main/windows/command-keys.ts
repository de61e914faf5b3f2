import type { Keybindings } from '../../domain/shortcuts/command-registry'
import { DEFAULT_KEYBINDINGS } from '../../domain/shortcuts/command-registry'
import { isGlobalStroke } from '../../domain/shortcuts/command-stroke'
import { takeKeys } from '../../shell/keys'
import { createEvent } from '../../shell/subscription'

const changed = createEvent()
let current: Keybindings = DEFAULT_KEYBINDINGS

export const keybindingsChanged = changed.on

export function currentKeybindings(): Keybindings {
  return current
}

/**
 * Embedded frames cannot pass keys up to the page, so the core takes the commands' strokes from them. The page's own
 * document finds all its commands itself: one that went through the core could be overtaken by the next key.
 */
export function takeCommandKeys(keybindings: Keybindings): void {
  current = keybindings
  changed.emit()
  const rules = Object.entries(keybindings)
    .filter(([, stroke]) => isGlobalStroke(stroke))
    .map(([name, stroke]) => ({ stroke, name }))
  takeKeys(rules)
}
