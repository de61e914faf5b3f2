/** Readers of decoded records. What a peer leaves out or sends in another form gets a harmless value. */

export function stringValue(value: unknown): string {
  return value === undefined || value === null ? '' : String(value)
}

export function numberValue(value: unknown): number {
  return value === undefined || value === null ? 0 : Number(value)
}

export function arrayValue(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}

export function stringArray(value: unknown): string[] {
  return arrayValue(value).map(stringValue)
}

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null
}

export function toError(value: unknown): Error {
  return value instanceof Error ? value : new Error(String(value))
}
