import { JsonNumber, type JsonValue } from '../../../../domain/previews/json-tree'
import type { SearchSlicer } from '../../../kit/find/search-slicer'

interface Container {
  value: JsonValue[] | { [name: string]: JsonValue }
  /** Of the member that comes next in an object. */
  name?: string
}

const BLANKS = /[ \t\n\r]*/y
const LITERAL = /true|false|null|-?(?:0|[1-9]\d*)(?:\.\d+)?(?:[eE][+-]?\d+)?/y
const LITERALS: Record<string, JsonValue> = { true: true, false: false, null: null }

/**
 * Reads JSON in slices, since the engine's own reader would hold the page for seconds over a large document. Numbers
 * keep their text where it tells more than their value.
 */
export async function readJson(text: string, slicer: SearchSlicer): Promise<JsonValue> {
  const open: Container[] = []
  let position = 0

  const skipBlanks = () => {
    BLANKS.lastIndex = position
    BLANKS.test(text)
    position = BLANKS.lastIndex
  }
  const takes = (sign: string) => {
    skipBlanks()
    const isNext = text[position] === sign
    if (isNext) position++
    return isNext
  }
  const expect = (sign: string) => {
    if (!takes(sign)) throw new SyntaxError(`Expected "${sign}" at ${position}.`)
  }
  const readString = (): string => {
    const start = position++
    for (;;) {
      position = text.indexOf('"', position) + 1
      if (position === 0) throw new SyntaxError('A text does not end.')
      if (!isEscaped(text, position - 1)) return JSON.parse(text.slice(start, position))
    }
  }
  const readName = (container: Container) => {
    skipBlanks()
    if (text[position] !== '"') throw new SyntaxError(`Expected a name at ${position}.`)
    container.name = readString()
    expect(':')
  }
  const readLiteral = (): JsonValue => {
    LITERAL.lastIndex = position
    const literal = LITERAL.exec(text)?.[0]
    if (literal === undefined) throw new SyntaxError(`Expected a value at ${position}.`)
    position += literal.length
    if (literal in LITERALS) return LITERALS[literal]!
    const number = Number(literal)
    return String(number) === literal ? number : new JsonNumber(literal)
  }

  for (let count = 0; ; count++) {
    if (count % 1024 === 0) await slicer.pause()
    // A value begins here.
    let value: JsonValue
    if (takes('[')) {
      value = []
      if (!takes(']')) {
        open.push({ value })
        continue
      }
    } else if (takes('{')) {
      value = {}
      if (!takes('}')) {
        open.push({ value })
        readName(open.at(-1)!)
        continue
      }
    } else value = text[position] === '"' ? readString() : readLiteral()

    // The value is complete, and perhaps what stands around it.
    for (;;) {
      const around = open.at(-1)
      if (!around) {
        skipBlanks()
        if (position < text.length) throw new SyntaxError(`The document goes on at ${position}.`)
        return value
      }
      addMember(around, value)
      if (takes(',')) {
        if (!Array.isArray(around.value)) readName(around)
        break
      }
      expect(Array.isArray(around.value) ? ']' : '}')
      value = open.pop()!.value
    }
  }
}

function addMember({ value: container, name }: Container, value: JsonValue): void {
  if (Array.isArray(container)) container.push(value)
  // Assigned, this name would change what the object is.
  else if (name === '__proto__')
    Object.defineProperty(container, name, { value, enumerable: true, configurable: true, writable: true })
  else container[name!] = value
}

/** Whether an odd number of backslashes stands before the quote. */
function isEscaped(text: string, quote: number): boolean {
  let start = quote
  while (text[start - 1] === '\\') start--
  return (quote - start) % 2 === 1
}
