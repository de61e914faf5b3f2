/**
 * Throws on every call; its type `never` fits any declared result.
 */
export function notAvailable(): never {
  throw new Error('Not available yet.')
}
