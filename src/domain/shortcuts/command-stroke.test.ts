import { expect, test } from 'vitest'
import { DEFAULT_KEYBINDINGS } from './command-registry'
import { eventStroke, isGlobalStroke, type KeyPress, resolveCommand } from './command-stroke'
import { shortcutLabel } from './shortcut-label'

/** "Meta+Alt &/Digit1" is the key of code Digit1, which gave "&", with Meta and Alt held. */
function press(notation: string): KeyPress {
  const [modifiers, key, code] = /^(\S*) (.+)\/(\w*)$/.exec(notation)!.slice(1) as [string, string, string]
  return {
    key,
    code,
    metaKey: modifiers.includes('Meta'),
    ctrlKey: modifiers.includes('Ctrl'),
    altKey: modifiers.includes('Alt'),
    shiftKey: modifiers.includes('Shift'),
  }
}

test.each([
  ['Shift+Meta P/KeyP', 'Meta+Shift+P'],
  ['Alt+Ctrl ¡/Digit1', 'Ctrl+Alt+1'],
  ['Meta+Alt &/Digit1', 'Meta+Alt+1'],
  ['Meta+Alt π/KeyP', 'Meta+Alt+P'],
  ['Meta+Shift ?/Slash', 'Meta+Shift+/'],
  ['Meta+Shift {/BracketLeft', 'Meta+Shift+['],
  ['Meta+Alt ArrowLeft/ArrowLeft', 'Meta+Alt+ArrowLeft'],
  ['Meta é/Semicolon', 'Meta+É'],
  ['Meta  /Space', 'Meta+Space'],
  ['Meta Meta/MetaLeft', 'Meta'],
])('%s is the stroke %s', (notation, stroke) => {
  expect(eventStroke(press(notation))).toBe(stroke)
})

test('a press finds its command whatever the letter case of the binding', () => {
  const bindings = { ...DEFAULT_KEYBINDINGS, 'unified-search': 'meta+shift+p', 'close-view': 'Shift+A' }
  expect(resolveCommand(press('Meta+Shift P/KeyP'), bindings)).toBe('unified-search')
  expect(resolveCommand(press('Meta+Ctrl P/KeyP'), bindings)).toBeNull()
  expect(resolveCommand(press('Shift A/KeyA'), bindings)).toBe('close-view')
})

test.each([
  ['Shift+A', false],
  ['F5', false],
  ['alt+F5', true],
  ['Ctrl++', true],
])('%s may be taken from focused content: %s', (stroke, expected) => {
  expect(isGlobalStroke(stroke)).toBe(expected)
})

test.each([
  ['Meta+Alt+1', '⌥⌘1'],
  ['Meta+Alt+ArrowLeft', '⌥⌘←'],
  ['Shift+Control+Meta+K', '⌃⇧⌘K'],
  ['Meta+Ctrl++', '⌃⌘+'],
])('%s is shown as %s', (binding, label) => {
  expect(shortcutLabel(binding)).toBe(label)
})
