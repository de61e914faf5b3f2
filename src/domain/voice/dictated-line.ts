/** A dictated text as it is typed: a line break would run what stands before it, and other controls act as keys. */
export function dictatedLine(text: string): string {
  return text.replace(/[\p{Cc}\p{Zl}\p{Zp}]+/gu, ' ')
}
