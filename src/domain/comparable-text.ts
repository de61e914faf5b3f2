/**
 * The form in which names and what people type are compared. A Mac's disk may spell "ü" as two characters, and keyboards
 * have only the straight apostrophe, where labels have the curved one.
 */
export function comparableText(text: string): string {
  return text.normalize().toLowerCase().replaceAll('’', "'")
}

/** Whether a Mac's disk may take two names for the same. Other disks may have both. */
export function readsAlike(one: string, other: string): boolean {
  return comparableText(one) === comparableText(other)
}
