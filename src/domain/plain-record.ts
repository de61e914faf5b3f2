/** True for what JSON writes in braces: neither null nor a list. */
export function isPlainRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The fields of what should be such a record. Anything else has none. */
export function fieldsOf(value: unknown): Record<string, unknown> {
  return isPlainRecord(value) ? value : {}
}
