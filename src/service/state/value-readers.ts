/** Readers of stored records. What is missing or has another form gets a harmless value. */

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
