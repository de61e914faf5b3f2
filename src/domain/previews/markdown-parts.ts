const LARGEST_PART = 4000
/** What more of them become would fill the memory. */
const MOST_LINES = 200_000
/** What a part refers to comes along with it only up to so many times its own length, or the parts would fill the memory. */
const MOST_DEFINITIONS = 10

export interface MarkdownParts {
  /** Where there are footnotes, the last part names and explains them, and the others only name them. */
  parts: string[]
  /** The labels of the footnotes in the order of their numbers. */
  footnotes: string[]
}

interface Line {
  text: string
  /** In code or a comment, which go on after blank lines. */
  isEnclosed: boolean
}

/**
 * Parts a long document where its blocks begin. The time to read a piece grows much faster than its length. What the
 * links and footnotes of a part refer to comes along with it.
 */
export function markdownParts(document: string): MarkdownParts {
  if (document.length <= LARGEST_PART || hasMoreLines(document, MOST_LINES)) {
    return { parts: [document], footnotes: [] }
  }
  const lines = linesOf(document)
  const parts: string[] = []
  const definitions = new Map<string, string>()
  let isAfterBlank = false
  let part = ''
  for (const [index, { text, isEnclosed }] of lines.entries()) {
    if (!isEnclosed && isAfterBlank && part.length > LARGEST_PART && BLOCK_START.test(text)) {
      parts.push(part)
      part = ''
    }
    part += `${text}\n`
    isAfterBlank = text.trim() === ''
    const [, label, address] = (!isEnclosed && /^ {0,3}\[([^\]]+)\]:\s*(.*)/.exec(text)) || []
    if (label === undefined) continue
    const definition = address ? text : `${text}\n${lines[index + 1]?.text ?? ''}`
    // Of a footnote, a part needs to know only that it is there.
    definitions.set(comparableLabel(label), label.startsWith('^') ? `[${label}]: …` : definition)
  }
  parts.push(part)

  const notes = footnotesIn(lines)
  const footnotes = [...notes.keys()]
  if (footnotes.length > 0) {
    parts.push(`${footnotes.map(label => `[^${label}]`).join('')}\n\n${[...notes.values()].join('\n')}`)
  }
  return { parts: parts.map(part => part + definitionsFor(part, definitions)), footnotes }
}

export function hasMoreLines(text: string, most: number): boolean {
  let lines = 1
  for (let at = text.indexOf('\n'); at >= 0 && lines <= most; at = text.indexOf('\n', at + 1)) lines++
  return lines > most
}

/** Not one that may go on with a list, a quote or a table. */
const BLOCK_START = /^[^\s*+\-\d>|]/

/** Elements in which blank lines mean nothing. */
const RAW_START = /^ {0,3}<(?:pre|script|style|textarea)(?![^\s>])/i
const RAW_END = /<\/(?:pre|script|style|textarea)>/i

function linesOf(document: string): Line[] {
  let end: RegExp | undefined
  return document.split('\n').map(text => {
    const isEnclosed = end !== undefined
    if (end?.test(text)) end = undefined
    else end ??= endOfBlock(text)
    return { text, isEnclosed }
  })
}

/** What ends the block that begins with a line, unless a blank line does. */
function endOfBlock(line: string): RegExp | undefined {
  const [, fence] = /^ {0,3}(`{3,}|~{3,})/.exec(line) ?? []
  if (fence !== undefined) return new RegExp(`^ {0,3}${fence[0]}{${fence.length}}`)
  const end = /^ {0,3}<!--/.test(line) ? /-->/ : RAW_START.test(line) ? RAW_END : undefined
  return end?.test(line) ? undefined : end
}

/** The definition of each footnote that is referred to, by its label. */
function footnotesIn(lines: readonly Line[]): Map<string, string> {
  const notes = new Map<string, string>()
  const references = new Set<string>()
  let current: string | undefined
  let isAfterBlank = false
  for (const { text, isEnclosed } of lines) {
    const [start = '', label] = (!isEnclosed && /^ {0,3}\[\^([^\][\s]+)\]:/.exec(text)) || []
    // Whatever else belongs to a note is indented, or follows without a blank line.
    if (label !== undefined) current = label.toLowerCase()
    else if (isAfterBlank && /^ {0,3}\S/.test(text)) current = undefined
    if (current !== undefined) notes.set(current, `${notes.get(current) ?? ''}${text}\n`)
    isAfterBlank = text.trim() === ''
    if (isEnclosed) continue
    for (const [, used] of text.slice(start.length).matchAll(/\[\^([^\][\s]+)\]/g)) {
      references.add(used!.toLowerCase())
    }
  }
  return new Map([...references].flatMap(label => (notes.has(label) ? [[label, notes.get(label)!]] : [])))
}

function definitionsFor(part: string, definitions: ReadonlyMap<string, string>): string {
  const labels = new Set([...part.matchAll(/\[([^\][]+)\]/g)].map(([, label]) => comparableLabel(label!)))
  const most = MOST_DEFINITIONS * Math.max(part.length, LARGEST_PART)
  let found = ''
  for (const label of labels) {
    const definition = definitions.get(label)
    if (definition !== undefined && found.length + definition.length < most) found += `\n${definition}`
  }
  return found
}

/** Writers break their lines also within the name of a link. */
function comparableLabel(label: string): string {
  return label.trim().replace(/\s+/g, ' ').toLowerCase()
}
