/**
 * Messages between a window's page and the core: JSON text, and their byte arrays ahead of it as messages of
 * their own. What JSON would lose is marked beside the text.
 */
interface PackedMessage {
  text: string
  bytes: Uint8Array[]
}

type Path = (string | number)[]
type Mark = 'bytes' | 'absent' | 'NaN' | 'Infinity' | '-Infinity'

export function packMessage(message: readonly unknown[]): PackedMessage {
  const bytes: Uint8Array[] = []
  const marks: [Path, Mark][] = []
  const value = withoutMarked(message, [], (path, mark, item) => {
    marks.push([[...path], mark])
    if (item instanceof Uint8Array) bytes.push(item)
  })
  return { text: JSON.stringify(marks.length === 0 ? value : { value, marks }), bytes }
}

export function unpackMessage({ text, bytes }: PackedMessage): unknown[] {
  const parsed = JSON.parse(text)
  if (Array.isArray(parsed)) return parsed
  const { value, marks } = parsed as { value: unknown[]; marks: [Path, Mark][] }
  let used = 0
  for (const [path, mark] of marks) {
    const last = path.pop()!
    // biome-ignore lint/suspicious/noExplicitAny: the path was written for exactly this value
    const container = path.reduce<any>((inner, key) => inner[key], value)
    container[last] = mark === 'bytes' ? bytes[used++] : mark === 'absent' ? undefined : Number(mark)
  }
  return value
}

/** The value itself, or a copy with null in each place that is marked. */
function withoutMarked(
  value: unknown,
  path: Path,
  mark: (path: Path, mark: Mark, item: unknown) => void,
): unknown {
  if (typeof value === 'number' && !Number.isFinite(value)) {
    mark(path, String(value) as Mark, value)
    return null
  }
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof Uint8Array) {
    mark(path, 'bytes', value)
    return null
  }
  if (Array.isArray(value)) {
    let copy: unknown[] | undefined
    for (let index = 0; index < value.length; index++) {
      const item = value[index]
      path.push(index)
      if (item === undefined) mark(path, 'absent', item)
      const plain = item === undefined ? null : withoutMarked(item, path, mark)
      path.pop()
      if (plain !== item) {
        copy ??= [...value]
        copy[index] = plain
      }
    }
    return copy ?? value
  }
  let copy: Record<string, unknown> | undefined
  for (const key in value) {
    const item = (value as Record<string, unknown>)[key]
    path.push(key)
    const plain = withoutMarked(item, path, mark)
    path.pop()
    if (plain !== item) {
      copy ??= { ...value }
      copy[key] = plain
    }
  }
  return copy ?? value
}
