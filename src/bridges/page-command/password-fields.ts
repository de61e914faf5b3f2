import { recallPasswords } from '../password-memory'

const remembered = new WeakSet<HTMLInputElement>()

/** What the page's other script has seen since the document began. */
export function learnPasswords(eventName: string): void {
  recallPasswords(eventName, input => remembered.add(input))
}

/** Once a password field, always one: pages show the text on request. */
export function wasPassword(input: HTMLInputElement): boolean {
  if (input.type === 'password') remembered.add(input)
  return remembered.has(input)
}
