/*
 * Follows a key press from event to stroke notation to command, and then a stroke to the label
 * shown for it. The tables feed short notations through `press`, so each row covers one keyboard
 * layout, platform or focus case. The command table joins `eventStrokes` and `resolveCommand`,
 * because the order of the strokes decides which binding wins.
 */
import { expect, test } from 'vitest'
import { DEFAULT_KEYBINDINGS } from './command-registry'
import { eventStroke, eventStrokes, isGlobalStroke, type KeyPress, resolveCommand } from './command-stroke'
import { strokeLabel, withKeysInWords } from './stroke-label'

/** "Meta+Alt &/Digit1" is the key of code Digit1, which gave "&", with Meta and Alt held. */
function press(notation: string): KeyPress {
  // The first group stops at a blank and the second runs to the last slash, so "Meta  /Space"
  // gives a blank as its key. A notation that does not match throws here.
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

// "," on KeyM stays a comma, as the layout types it there, while "я" on KeyZ is no English sign
// and falls back to Z. With Alt held the code decides, so "π" on KeyP is P.
test.each([
  ['Shift+Meta P/KeyP', 'Meta+Shift+P'],
  ['Alt+Ctrl ¡/Digit1', 'Ctrl+Alt+1'],
  ['Meta+Alt &/Digit1', 'Meta+Alt+1'],
  ['Meta+Alt π/KeyP', 'Meta+Alt+P'],
  ['Meta+Shift ?/Slash', 'Meta+Shift+/'],
  ['Meta+Shift {/BracketLeft', 'Meta+Shift+['],
  ['Meta+Alt ArrowLeft/ArrowLeft', 'Meta+Alt+ArrowLeft'],
  ['Meta é/Semicolon', 'Meta+É'],
  ['Meta z/KeyW', 'Meta+Z'],
  ['Meta m/Semicolon', 'Meta+M'],
  ['Meta ,/KeyM', 'Meta+,'],
  ['Meta я/KeyZ', 'Meta+Z'],
  ['Meta  /Space', 'Meta+Space'],
  ['Meta Meta/MetaLeft', 'Meta'],
])('%s is the stroke %s', (notation, stroke) => {
  expect(eventStroke(press(notation))).toBe(stroke)
})

// Ctrl+Shift+D on KeyH still means D, because the typed letter counts before the code.
// Ctrl+Shift+T finds its own binding before Meta+T is tried. In a text field Ctrl+Shift+Z stays
// redo, so Meta+Z is not offered.
test.each([
  ['Meta+Shift P/KeyP', {}, 'unified-search'],
  ['Meta+Ctrl P/KeyP', {}, null],
  ['Shift A/KeyA', {}, 'close-view'],
  ['Ctrl+Shift D/KeyD', {}, 'split-right'],
  ['Ctrl+Shift D/KeyH', {}, 'split-right'],
  ['Ctrl+Shift В/KeyD', {}, 'split-right'],
  ['Ctrl+Shift D/KeyD', { isMac: true }, null],
  ['Ctrl+Shift+Alt D/KeyD', {}, null],
  ['Ctrl+Shift !/Digit1', {}, null],
  ['Ctrl+Shift T/KeyT', {}, 'zoom-pane'],
  ['Ctrl+Shift Z/KeyZ', {}, 'settings'],
  ['Ctrl+Shift Z/KeyY', { isTextField: true }, null],
])('%s with %o runs %s', (notation, place, command) => {
  // The lower-case binding shows that case is ignored. The rows with D rely on the default of
  // split-right, which is left as it is.
  const bindings = {
    ...DEFAULT_KEYBINDINGS,
    'unified-search': 'meta+shift+p',
    'close-view': 'Shift+A',
    'zoom-pane': 'Ctrl+Shift+T',
    settings: 'Meta+Z',
  }
  const strokes = eventStrokes(press(notation), { isMac: false, isTextField: false, ...place })
  expect(resolveCommand(strokes, bindings)).toBe(command)
})

test.each([
  ['Shift+A', false],
  ['F5', false],
  ['alt+F5', true],
  ['Ctrl++', true],
])('%s may be taken from focused content: %s', (stroke, expected) => {
  expect(isGlobalStroke(stroke)).toBe(expected)
})

// Only Super directly before a single last letter turns into Ctrl+Shift, so Meta+Shift+D keeps
// Super. Modifiers come out in the label's order, not in the stroke's.
test.each([
  ['Meta+Alt+1', '⌥⌘1', 'Super+Alt+1'],
  ['Meta+D', '⌘D', 'Ctrl+Shift+D'],
  ['Meta+Shift+D', '⇧⌘D', 'Super+Shift+D'],
  ['Meta+Enter', '⌘↵', 'Super+Enter'],
  ['Meta+Alt+ArrowLeft', '⌥⌘←', 'Super+Alt+←'],
  ['Shift+Control+Meta+K', '⌃⇧⌘K', 'Super+Ctrl+Shift+K'],
  ['Meta+Ctrl++', '⌃⌘+', 'Super+Ctrl++'],
])('%s is shown as %s on a Mac, and elsewhere as %s', (stroke, onMac, elsewhere) => {
  expect([true, false].map(isMac => strokeLabel(stroke, { isMac, language: 'en' }))).toEqual([
    onMac,
    elsewhere,
  ])
})

test('keys in a sentence are written in words', () => {
  expect(withKeysInWords('⌥⌘ tippen, ⌘ halten oder ⌘F drücken.', 'de')).toBe(
    'Super+Alt tippen, Super halten oder Ctrl+Umschalt+F drücken.',
  )
})
