import { jsonPointerSegment } from './data-search'

export type JsonValue =
  string | number | boolean | null | JsonNumber | JsonValue[] | { [name: string]: JsonValue }

export type JsonContainer = Extract<JsonValue, JsonValue[] | { [name: string]: JsonValue }>

declare global {
  interface JSON {
    /** Text that `stringify` writes as it is. The engines of pages have it; the types do not know it yet. */
    rawJSON(text: string): unknown
  }
}

/** A number whose text would change if it were read, such as one with more digits than a number holds. */
export class JsonNumber {
  constructor(readonly source: string) {}

  toJSON(): unknown {
    return JSON.rawJSON(this.source)
  }
}

export interface JsonTreeRow {
  value: JsonValue
  /** Its JSON Pointer. */
  path: string
  name: string
  depth: number
  expandable: boolean
}

export interface JsonTreeRows {
  count: number
  row(index: number): JsonTreeRow
  /** -1 while a container around the node is closed. */
  indexOf(path: string): number
}

export function isJsonContainer(value: JsonValue): value is JsonContainer {
  return typeof value === 'object' && value !== null && !(value instanceof JsonNumber)
}

/** The text of a value, as the document has it. A container's is indented. */
export function jsonText(value: JsonValue): string {
  return value instanceof JsonNumber ? value.source : JSON.stringify(value, null, 2)
}

export function memberCount(container: JsonContainer): number {
  return Array.isArray(container) ? container.length : namesOf(container).length
}

/**
 * The rows of the tree while the given containers are open. A row is made when it is asked for: a container may have
 * millions.
 */
export function flattenJsonTree(root: JsonValue, expanded: ReadonlySet<string>): JsonTreeRows {
  const openInside = new Map<string, string[]>()
  for (const path of expanded) {
    const around = path.slice(0, Math.max(0, path.lastIndexOf('/')))
    openInside.set(around, [...(openInside.get(around) ?? []), path])
  }
  const members = isJsonContainer(root) && expanded.has('') && new OpenContainer(root, '', openInside)
  const rootRow = { value: root, path: '', name: 'root', depth: 0, expandable: isJsonContainer(root) }
  return {
    count: 1 + (members ? members.rowCount : 0),
    row: index => (index === 0 || !members ? rootRow : members.row(index - 1, 1)),
    indexOf(path) {
      if (path === '') return 0
      const index = members ? members.indexOf(path.split('/').slice(1)) : -1
      return index < 0 ? -1 : 1 + index
    },
  }
}

/** The rows below an open container's own. */
class OpenContainer {
  readonly rowCount: number
  /** The members that are open, too, in their order. */
  readonly #open: { member: number; container: OpenContainer }[]

  constructor(
    readonly value: JsonContainer,
    readonly path: string,
    openInside: ReadonlyMap<string, readonly string[]>,
  ) {
    this.#open = (openInside.get(path) ?? [])
      .filter(inner => inner !== '')
      .map(inner => ({ inner, member: this.#memberAt(inner.slice(path.length + 1)) }))
      .flatMap(({ inner, member }) => {
        const opened = memberValue(value, member)
        return opened !== undefined && isJsonContainer(opened)
          ? { member, container: new OpenContainer(opened, inner, openInside) }
          : []
      })
      .sort((one, other) => one.member - other.member)
    this.rowCount = this.#open.reduce((sum, { container }) => sum + container.rowCount, memberCount(value))
  }

  row(index: number, depth: number): JsonTreeRow {
    let rowsInside = 0
    for (const { member, container } of this.#open) {
      const ownRow = member + rowsInside
      if (index <= ownRow) break
      if (index <= ownRow + container.rowCount) return container.row(index - ownRow - 1, depth + 1)
      rowsInside += container.rowCount
    }
    const member = index - rowsInside
    const name = memberName(this.value, member)
    const value = memberValue(this.value, member)!
    const path = `${this.path}/${jsonPointerSegment(name)}`
    return { value, path, name, depth, expandable: isJsonContainer(value) }
  }

  indexOf([segment, ...rest]: readonly string[]): number {
    const member = this.#memberAt(segment!)
    if (member < 0) return -1
    const before = this.#open.filter(open => open.member < member)
    const ownRow = before.reduce((sum, { container }) => sum + container.rowCount, member)
    if (rest.length === 0) return ownRow
    const inner = this.#open.find(open => open.member === member)?.container.indexOf(rest) ?? -1
    return inner < 0 ? -1 : ownRow + 1 + inner
  }

  #memberAt(segment: string): number {
    if (Array.isArray(this.value)) return Number(segment)
    return namesOf(this.value).indexOf(segment.replaceAll('~1', '/').replaceAll('~0', '~'))
  }
}

function memberName(container: JsonContainer, index: number): string {
  return Array.isArray(container) ? String(index) : namesOf(container)[index]!
}

function memberValue(container: JsonContainer, index: number): JsonValue | undefined {
  return Array.isArray(container) ? container[index] : container[namesOf(container)[index] ?? '']
}

/** Listing the names of a large object takes a while, and they are needed again for every row. */
const knownNames = new WeakMap<object, string[]>()

function namesOf(container: { [name: string]: JsonValue }): string[] {
  const names = knownNames.get(container) ?? Object.keys(container)
  knownNames.set(container, names)
  return names
}
