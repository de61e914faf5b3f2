import {
  type Document,
  isAlias,
  isCollection,
  isMap,
  isPair,
  isScalar,
  isSeq,
  type Pair,
  type ParsedNode,
  parseDocument,
  stringify,
  visit,
  type YAMLMap,
} from 'yaml'

type Key = string
type Mapping = YAMLMap.Parsed<ParsedNode, ParsedNode | null>
type ParsedPair = Pair<ParsedNode, ParsedNode | null>

/** The YAML text has an error, so nobody knows what an edit of it would mean. */
export class FaultyYamlError extends Error {
  override name = 'FaultyYamlError'
}

/**
 * A YAML text that is changed key by key. Only the lines of the key are written anew: comments, the order of the
 * keys and the way in which everything else is written stay. Maps stand for mappings, so that keys such as "10"
 * keep their place.
 */
export class YamlText {
  #source!: string
  #document!: Document.Parsed

  constructor(source: string) {
    this.#read(source)
  }

  get source(): string {
    return this.#source
  }

  value(): unknown {
    return this.#document.toJS({ mapAsMap: true })
  }

  /** A new key comes before the first one that has to follow it, else last. Mappings on the way are created. */
  set(path: readonly Key[], value: unknown, hasToFollow?: (key: Key) => boolean): void {
    this.#separate(path)
    this.#put(path, value, hasToFollow)
  }

  #put(path: readonly Key[], value: unknown, hasToFollow: (key: Key) => boolean = () => false): void {
    const [parents, key] = [path.slice(0, -1), path.at(-1)!]
    const mapping = this.#mappingAt(parents)
    const pair = mapping && pairOf(mapping, key)
    if (!mapping) {
      if (parents.length > 0) this.#put(parents, new Map([[key, value]]))
      else this.#replaceRoot(printed(key, value, this.#indentStep))
    } else if (mapping.flow) {
      this.#setInFlow(mapping, pair, key, value, hasToFollow)
    } else if (pair) {
      const start = startOfLine(this.#source, startOf(pair))
      const indent = this.#indentOf(pair)
      const text = printed(key, value, this.#indentStep, indent, commentsOf(pair).join(' '))
      const [own, end] = [endOfLine(this.#source, endOf(pair)), this.#endOfLines(pair)]
      // Where they stand, they could become lines of the new text.
      const below = this.#source.slice(own, end).replace(/^[ \t]+/gm, indent)
      this.#write(start, end, text + below)
    } else {
      const next = mapping.items.findIndex(item => hasToFollow(nameOf(item)))
      const previous = next < 0 ? mapping.items.at(-1) : mapping.items[next - 1]
      const place = previous ? this.#endOfLines(previous) : this.#beginningOf(parents, mapping)
      const text = printed(key, value, this.#indentStep, this.#indentOf(mapping.items[0]!))
      this.#write(place, place, text)
    }
  }

  /** A mapping without any other key stays as an empty one. */
  delete(path: readonly Key[]): void {
    this.#separate(path)
    const parents = path.slice(0, -1)
    const mapping = this.#mappingAt(parents)
    const pair = mapping && pairOf(mapping, path.at(-1)!)
    if (!pair) return
    const index = mapping.items.indexOf(pair)
    const [previous, next] = [mapping.items[index - 1], mapping.items[index + 1]]
    if (mapping.flow) {
      if (next) this.#write(startOf(pair), startOf(next), '')
      else this.#write(previous ? endOf(previous) : startOf(pair), endOf(pair), '')
      return
    }
    const start = startOfLine(this.#source, startOf(pair))
    const end = this.#endOfLines(pair)
    // Empty lines would belong to a text above that keeps them.
    const rest = this.#source.slice(previous && keepsEmptyLines(previous) ? this.#skipEmptyLines(end) : end)
    const parent = mapping.items.length === 1 && this.#pairAt(parents)
    const colon = parent ? endOfColon(parent) : start
    this.#read(this.#source.slice(0, colon) + (parent ? ' {}' : '') + this.#source.slice(colon, start) + rest)
  }

  rename(path: readonly Key[], name: Key): void {
    const { key } = this.#pairAt(path)!
    const text = printed(name, null, this.#indentStep).replace(/: null\n$/, '')
    this.#write(key.range[0], key.range[1], text)
  }

  /** A change is about one place alone: what shares a part of it through an alias gets a text of its own. */
  #separate(path: readonly Key[]): void {
    const document = this.#document
    const isNear = (place: readonly Key[]) => place.every((key, at) => at >= path.length || key === path[at])
    const anchors = new Map<string, Key[]>()
    const shared: [place: Key[], value: unknown][] = []
    visit(document, {
      Node(_, node, ancestors) {
        const list = ancestors.findIndex(isSeq)
        const pairs = ancestors.slice(0, list < 0 ? undefined : list).filter(isPair) as ParsedPair[]
        const place = pairs.map(nameOf)
        if (!isAlias(node)) {
          if (node.anchor) anchors.set(node.anchor, place)
        } else if (isNear(place) || isNear(anchors.get(node.source) ?? [])) {
          const value = pairs.at(-1)?.value?.toJS(document, { mapAsMap: true })
          if (value !== undefined) shared.push([place, value])
        }
      },
    })
    for (const [place, value] of shared) this.#put(place, value)
  }

  #read(source: string): void {
    const document = parseDocument(source, { keepSourceTokens: true })
    const [error] = document.errors
    // The rest of the message is a picture of the line.
    if (error) throw new FaultyYamlError(error.message.split('\n')[0]!.replace(/:$/, ''))
    this.#source = source
    this.#document = document
  }

  #write(start: number, end: number, text: string): void {
    const before = this.#source.slice(0, start)
    const gap = text.endsWith('\n') && before && !before.endsWith('\n') ? '\n' : ''
    const after = this.#source.slice(/\n[ \t]*\n$/.test(text) ? this.#skipEmptyLines(end) : end)
    this.#read(before + gap + text + after)
  }

  #replaceRoot(text: string): void {
    const root = this.#document.contents
    if (!root || root.range[0] === root.range[1]) this.#write(this.#source.length, this.#source.length, text)
    else this.#write(root.range[0], endOfLine(this.#source, endOf(root)), text)
  }

  #setInFlow(
    mapping: Mapping,
    pair: ParsedPair | undefined,
    key: Key,
    value: unknown,
    hasToFollow: (key: Key) => boolean,
  ): void {
    const text = printedInFlow(key, value)
    const next = mapping.items.find(item => hasToFollow(nameOf(item)))
    const last = endOf(mapping.items.at(-1)!)
    if (pair) this.#write(startOf(pair), endOf(pair), text)
    else if (next) this.#write(startOf(next), startOf(next), `${text}, `)
    else this.#write(last, last, `, ${text}`)
  }

  /** Nothing for one that is missing or empty, which is written anew with its first key. */
  #mappingAt(path: readonly Key[]): Mapping | undefined {
    const value = path.length === 0 ? this.#document.contents : this.#pairAt(path)?.value
    if (isMap(value)) {
      if (value.items.length === 0) return undefined
      if (!value.flow && !value.items.every(pair => this.#beginsLine(pair as ParsedPair)))
        throw new Error(`${path.join('.')} can only be changed as text.`)
      return value as Mapping
    }
    const isEmpty = !value || (isScalar(value) && value.value === null)
    if (path.length > 0 && !isEmpty) throw new Error(`${path.join('.')} is not a mapping.`)
    return undefined
  }

  #pairAt(path: readonly Key[]): ParsedPair | undefined {
    const mapping = this.#mappingAt(path.slice(0, -1))
    return mapping && pairOf(mapping, path.at(-1)!)
  }

  /** Above the comment on the first key, but below what stands at the head of the text. */
  #beginningOf(path: readonly Key[], mapping: Mapping): number {
    if (path.length > 0) return endOfLine(this.#source, endOfColon(this.#pairAt(path)!))
    return startOfLine(this.#source, startOf(mapping.items[0]!))
  }

  /** After the comments that stand further in, which belong to the pair as well. */
  #endOfLines(pair: ParsedPair): number {
    const end = endOfLine(this.#source, endOf(pair))
    const comments = new RegExp(`^(?:(?:[ \\t]*\n)*${this.#indentOf(pair)}[ \\t]+#.*(?:\n|$))+`)
    return end + (comments.exec(this.#source.slice(end))?.[0].length ?? 0)
  }

  /** It does not when its mapping has explicit keys, as in "? a" and ": b: c". */
  #beginsLine(pair: ParsedPair): boolean {
    return /^[ \t]*$/.test(this.#source.slice(startOfLine(this.#source, startOf(pair)), startOf(pair)))
  }

  #indentOf(pair: ParsedPair): string {
    return /^[ ]*/.exec(this.#source.slice(startOfLine(this.#source, startOf(pair))))![0]
  }

  /** How far one mapping stands in another, as the text's author likes it. */
  get #indentStep(): number {
    const root = this.#document.contents
    const inner = isMap(root) ? root.items.map(({ value }) => value).find(isMappingInLines) : undefined
    return (inner && this.#indentOf(inner.items[0]!).length) || DEFAULT_INDENT_STEP
  }

  #skipEmptyLines(from: number): number {
    return from + /^(?:[ \t]*(?:\n|$))*/.exec(this.#source.slice(from))![0].length
  }
}

const PRINTING = {
  aliasDuplicateObjects: false,
  lineWidth: 0,
  blockQuote: 'literal',
  doubleQuotedMinMultiLineLength: 1e9,
} as const

const DEFAULT_INDENT_STEP = 2

function printed(key: Key, value: unknown, step: number, indent = '', comment = ''): string {
  const print = (step: number) => stringify(new Map([[key, value]]), { ...PRINTING, indent: step })
  const text = print(step)
  // The library says of every text that begins with a blank that it stands two further in.
  const lines = (/: \|2[+-]?$/m.test(text) ? print(2) : text).split('\n')
  if (comment) lines[0] += ` ${comment}`
  return lines.map(line => line && indent + line).join('\n')
}

function printedInFlow(key: Key, value: unknown): string {
  const whole = stringify([new Map([[key, value]])], {
    ...PRINTING,
    // Any other could go over several lines.
    defaultStringType: 'QUOTE_DOUBLE',
    defaultKeyType: 'PLAIN',
    collectionStyle: 'flow',
    flowCollectionPadding: false,
  })
  return whole.trim().slice('[{'.length, -'}]'.length)
}

function isMappingInLines(value: unknown): value is Mapping {
  return isMap(value) && !value.flow && value.items.length > 0
}

function pairOf(mapping: Mapping, key: Key): ParsedPair | undefined {
  return mapping.items.find(pair => nameOf(pair) === key) as ParsedPair | undefined
}

function nameOf({ key }: Pair): Key {
  return isScalar(key) ? String(key.value) : ''
}

function startOf({ key }: ParsedPair): number {
  return key.range[0]
}

/** The end of what is written, before a comment and before the line feed of a text in lines. */
function endOf(part: unknown): number {
  if (isPair(part)) return hasText(part.value) ? endOf(part.value) : endOfColon(part)
  if (isCollection(part) && !part.flow && part.items.length > 0) return endOf(part.items.at(-1))
  const { range, srcToken } = part as ParsedNode
  return srcToken?.type === 'block-scalar' ? range[1] - 1 : range[1]
}

function hasText(value: unknown): boolean {
  if (!value) return false
  const { range } = value as ParsedNode
  return range[0] < range[1]
}

function endOfColon(pair: Pair): number {
  const { key, srcToken } = pair as ParsedPair
  const colon = srcToken?.sep?.find(({ type }) => type === 'map-value-ind')
  return colon ? colon.offset + 1 : key.range[1]
}

/** The comments that stand beside the key or its value, not those within or below. */
function commentsOf({ srcToken, value }: ParsedPair): string[] {
  const token = value?.srcToken
  const beforeValue = srcToken?.sep ?? []
  const beside = [
    ...(hasText(value) ? beforeValue : upToLineFeed(beforeValue)),
    ...(token?.type === 'block-scalar' ? token.props : []),
    ...upToLineFeed((token && 'end' in token && token.end) || []),
  ]
  return beside.flatMap(part => (part.type === 'comment' && 'source' in part ? [part.source] : []))
}

function upToLineFeed<Part extends { type: string }>(parts: readonly Part[]): readonly Part[] {
  const lineFeed = parts.findIndex(({ type }) => type === 'newline')
  return lineFeed < 0 ? parts : parts.slice(0, lineFeed)
}

function keepsEmptyLines(part: unknown): boolean {
  if (isPair(part)) return keepsEmptyLines(part.value)
  if (isCollection(part)) return !part.flow && keepsEmptyLines(part.items.at(-1))
  if (!isScalar(part)) return false
  const token = part.srcToken
  return (
    token?.type === 'block-scalar' &&
    token.props.some(prop => prop.type === 'block-scalar-header' && prop.source.includes('+'))
  )
}

function startOfLine(source: string, offset: number): number {
  return source.lastIndexOf('\n', offset - 1) + 1
}

/** After its line feed. */
function endOfLine(source: string, offset: number): number {
  return source.indexOf('\n', offset) + 1 || source.length
}
