/** A value as the table shows it, with all digits of large numbers. */
export function formatParquetCell(value: unknown): string {
  if (value === undefined || value === null) return ''
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? 'Invalid Date' : value.toISOString()
  if (value instanceof Uint8Array) return bytesText(value)
  return typeof value === 'object' ? nestedText(value) : String(value)
}

/** JSON, but with every digit of a large number. */
function nestedText(value: unknown): string {
  if (typeof value === 'bigint') return String(value)
  if (value instanceof Uint8Array) return JSON.stringify(bytesText(value))
  if (ArrayBuffer.isView(value)) return nestedText(Array.from(value as unknown as ArrayLike<unknown>))
  if (Array.isArray(value)) return `[${value.map(nestedText).join()}]`
  if (typeof value !== 'object' || value === null || value instanceof Date)
    return JSON.stringify(value ?? null)
  const members = Object.entries(value).filter(([, member]) => member !== undefined)
  return `{${members.map(([name, member]) => `${JSON.stringify(name)}:${nestedText(member)}`).join()}}`
}

function bytesText({ length }: Uint8Array): string {
  return `<${length} bytes>`
}
