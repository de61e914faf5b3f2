/** A stroke as menus write it: "Meta+Alt+ArrowLeft" is "⌥⌘←". */
export function shortcutLabel(binding: string): string {
  // The key itself may be "+".
  const parts = binding.split(/\+(?!$)/).map(part => (part === 'Control' ? 'Ctrl' : part))
  // Filtering the fixed order instead of the parts makes "Meta+Shift+K" come out as "⇧⌘K", and
  // writes a repeated modifier once.
  const modifiers = MODIFIER_ORDER.filter(modifier => parts.includes(modifier))
  // The match is exact, so a modifier in lower case would be printed like a key.
  const keys = parts.filter(part => !(part in MODIFIER_GLYPHS))
  return [
    ...modifiers.map(modifier => MODIFIER_GLYPHS[modifier]),
    ...keys.map(key => KEY_GLYPHS[key] ?? key),
  ].join('')
}

const MODIFIER_GLYPHS = { Ctrl: '⌃', Alt: '⌥', Shift: '⇧', Meta: '⌘' }
const MODIFIER_ORDER = ['Ctrl', 'Alt', 'Shift', 'Meta'] as const
const KEY_GLYPHS: Record<string, string> = { ArrowLeft: '←', ArrowDown: '↓', ArrowUp: '↑', ArrowRight: '→' }
