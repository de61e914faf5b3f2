import { fieldsOf, isPlainRecord } from './plain-record'

/**
 * Readers for records that another program has written as JSON. Undefined stands for what is missing or of another
 * type. Fields that nobody here knows are left out.
 */
export type Reader<Value> = (value: unknown) => Value | undefined

export const text: Reader<string> = value => (typeof value === 'string' ? value : undefined)
export const number: Reader<number> = value => (Number.isFinite(value) ? (value as number) : undefined)
export const flag: Reader<boolean> = value => (typeof value === 'boolean' ? value : undefined)
export const mapping: Reader<Record<string, unknown>> = value => (isPlainRecord(value) ? value : undefined)

export function oneOf<const Name extends string>(names: readonly Name[]): Reader<Name> {
  return value => names.find(name => name === value)
}

/** Nobody writes more, and a window that draws many more stands still. */
const MOST_ENTRIES = 10_000

/** Without the entries that cannot be read, and those beyond the limit. */
export function listOf<Value>(read: Reader<Value>, most = MOST_ENTRIES): (value: unknown) => Value[] {
  return value =>
    Array.isArray(value)
      ? value
          .slice(0, most)
          .map(read)
          .filter(entry => entry !== undefined)
      : []
}

/** Without the entries that cannot be read. */
export function mapOf<Value>(read: Reader<Value>): Reader<Record<string, Value>> {
  return value => {
    if (!isPlainRecord(value)) return undefined
    const entries = Object.entries(value).map(([name, entry]) => [name, read(entry)] as const)
    return Object.fromEntries(entries.filter(([, entry]) => entry !== undefined)) as Record<string, Value>
  }
}

type FieldReaders<Value> = { [Name in keyof Value]-?: (value: unknown) => Value[Name] }

/** A record with other fields is still one: each field says what stands for its own value. */
export function record<Value extends object>(fields: FieldReaders<Value>): Reader<Value> {
  const readers = Object.entries<(value: unknown) => unknown>(fields)
  return value => {
    if (!isPlainRecord(value)) return undefined
    const entries = readers.map(([name, read]) => [name, read(value[name])] as const)
    return Object.fromEntries(entries.filter(([, read]) => read !== undefined)) as Value
  }
}

/** One of several records, whose `kind` says which fields it has. */
export function variant<Value extends { kind: string }>(
  kinds: {
    [Kind in Value['kind']]: FieldReaders<Omit<Extract<Value, { kind: Kind }>, 'kind'>>
  },
): Reader<Value> {
  return value => {
    const kind = oneOf(Object.keys(kinds) as Value['kind'][])(fieldsOf(value).kind)
    return kind && ({ kind, ...record(kinds[kind])(value) } as Value)
  }
}

export function or<Value, Other>(read: Reader<Value>, other: Other): (value: unknown) => Value | Other {
  return value => read(value) ?? other
}
