/**
 * What breaks a line, turns its direction or cannot be seen. Joiners and the choice of a picture are part of the writing
 * behind a character that can have them, as in the keys of a telephone.
 */
export const UNSEEN =
  /(?<![^\0-\u024f\p{DI}]\ufe0f?)(?!\ufe0f\u20e3)[\ufe0e\ufe0f\u200c\u200d]|(?![\ufe0e\ufe0f\u200c\u200d])[\x7f-\x9f\p{Zl}\p{Zp}\p{DI}]/gu

/**
 * What strangers have written, as agents may read it: text becomes one line in quotes, which it can neither end nor hide
 * anything in. Anything else becomes JSON with such texts.
 */
export function quoted(value: unknown, indent?: number): string {
  return JSON.stringify(value, undefined, indent).replace(UNSEEN, escaped)
}

/** The same for people, who read more than one line: all that hides something is written out. */
export function withUnseenShown(text: string): string {
  return text.replace(/[\0-\x08\x0b-\x1f]/g, escaped).replace(UNSEEN, escaped)
}

/** A word from a fixed list, such as a tag or role. Whatever else stands in its place is none. */
export function plainWord(text: string | null | undefined): string | undefined {
  return text && /^[a-z]{1,30}\d?$/i.test(text) ? text : undefined
}

function escaped(character: string): string {
  return character
    .split('')
    .map(unit => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`)
    .join('')
}
