const LONGEST_SHOWN_TEXT = 240

/** Long texts would cost much to lay out, and nobody could see their end. */
export function truncateCellText(text: string): string {
  return text.length > LONGEST_SHOWN_TEXT ? `${text.slice(0, LONGEST_SHOWN_TEXT)}…` : text
}
