export interface LabelledKeyboard {
  isMac: boolean
  /** In which the keys without a sign have their names. */
  language: string
}

/** A stroke as it is written for people: "Meta+Alt+ArrowLeft" is "⌥⌘←" on a Mac, and elsewhere "Super+Alt+←". */
export function strokeLabel(stroke: string, { isMac, language }: LabelledKeyboard): string {
  // The key itself may be "+".
  const parts = stroke.split(/\+(?!$)/).map(part => (part === 'Control' ? 'Ctrl' : part))
  const shift = SHIFT_NAMES[language] ?? 'Shift'
  const names = isMac ? MODIFIER_GLYPHS : { ...MODIFIER_WORDS, Shift: shift }
  const modifiers = Object.entries(names).flatMap(([modifier, name]) =>
    parts.includes(modifier) ? name : [],
  )
  const keys = parts.filter(part => !(part in names)).map(key => ARROWS[key] ?? key)
  if (isMac) return [...modifiers, ...keys].join('').replace('Enter', '↵')
  const label = [...modifiers, ...keys].join('+')
  // The desktop may have taken the one with Super.
  return label.replace(/^Super(?=\+[A-Z]$)/, `Ctrl+${shift}`)
}

/** Writes the strokes in a sentence in words, where it has the signs of a Mac's keyboard. */
export function withKeysInWords(sentence: string, language: string): string {
  return sentence.replace(/([⌃⌥⇧⌘]+)([A-Z0-9]\b)?/g, (_, glyphs: string, key?: string) => {
    const modifiers = Object.entries(MODIFIER_GLYPHS).flatMap(([name, glyph]) =>
      glyphs.includes(glyph) ? name : [],
    )
    return strokeLabel(modifiers.concat(key ?? []).join('+'), { isMac: false, language })
  })
}

/** Both in the order in which they are written. */
const MODIFIER_GLYPHS = { Ctrl: '⌃', Alt: '⌥', Shift: '⇧', Meta: '⌘' }
const MODIFIER_WORDS = { Meta: 'Super', Ctrl: 'Ctrl', Alt: 'Alt', Shift: 'Shift' }
const SHIFT_NAMES: Record<string, string> = { de: 'Umschalt', es: 'Mayús', fr: 'Maj' }
const ARROWS: Record<string, string> = { ArrowLeft: '←', ArrowDown: '↓', ArrowUp: '↑', ArrowRight: '→' }
