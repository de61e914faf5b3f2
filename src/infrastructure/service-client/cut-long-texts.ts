/**
 * No name, path, address or script is longer. A window that draws one which is can stand still for a minute. What is cut
 * is still too long for a command.
 */
export const LONGEST_TEXT = 70_000

type Fields = Record<string, unknown>

/** Cuts the texts of a message that has just been decoded. Contents are bytes, and whole records JSON. */
export function cutLongTexts(fields: Fields): void {
  for (const name in fields) {
    const value = fields[name]
    if (typeof value === 'string') {
      if (value.length > LONGEST_TEXT && !name.endsWith('Json')) fields[name] = value.slice(0, LONGEST_TEXT)
    } else if (typeof value === 'object' && !(value instanceof Uint8Array) && !name.endsWith('Json')) {
      cutLongTexts(value as Fields)
    }
  }
}
