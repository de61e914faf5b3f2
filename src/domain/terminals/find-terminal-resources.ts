import { parseJson } from '../parse-json'
import { BRACKETS, withReadings } from './resource-readings'
import {
  explicitTerminalResource,
  isWebAddress,
  MAX_TERMINAL_RESOURCE_LENGTH,
  type TerminalResource,
  withoutSourceLocation,
} from './terminal-resource'

const MAX_LOGICAL_LINE_LENGTH = 32_768

const QUOTES: ReadonlyMap<string, string> = new Map([
  ['"', '"'],
  ["'", "'"],
  ['`', '`'],
  ['“', '”'],
  ['‘', '’'],
])

const RESOURCE_START = new RegExp(
  [
    // At the start of a word, but not behind a scheme as in "see:/tmp".
    /(?<=^|[\s"'`(<[{“‘（［「=:])(?<!\p{L}[\p{L}\p{N}_+.-]*:)/u,
    /(?:(?:https?|file|quilfen):\/\/|~\/|\.{0,2}\/|[\p{L}\p{N}_@.-]+\/|[\p{L}\p{N}_@-]+(?:\.[\p{L}\p{N}_-]+)+)/u,
  ]
    .map(part => part.source)
    .join(''),
  'giu',
)

const URL_CHARACTER = /[\w\-.~:/?#[\]@!$&'()*+,;=%]/
const TRAILING_PUNCTUATION = /[.,;:!?]+$/

/** A name without folders that is surely a file's: "e.g." and version numbers are not. */
const FILE_NAME = /^[^/]*(?:[^./]{2}\.\p{L}|\.\p{L}{2})[\p{L}\p{N}_-]*$/u

/** "2.31s", "1.2.3" or a part of "0.8G/16G" and "12/340", which look like names and paths. */
const MEASURE = /^\d[\d.,:]*(?:(?<=\d)[\p{L}%]{1,3})?[)\]}]*$/u

const MAIL_ADDRESS = /^[^/]+@[^/]+$/

const CITATION = /:codex-file-citation\{([^}\r\n]{0,4096})\}?/g
const CITED_PATH = /(?<![\w-])path\s*=\s*"((?:[^"\\]|\\.)*)"(?=\s*(?:$|[\w-]+\s*=))/d

/** Finds the addresses and paths in one logical line of terminal text, in the order of their starts. */
export function findTerminalResources(line: string): TerminalResource[] {
  if (line.length > MAX_LOGICAL_LINE_LENGTH) return []
  const resources = [...line.matchAll(CITATION)].flatMap(citation => citedResource(citation) ?? [])
  // Nothing else is looked for in a citation, and no name runs across one.
  const text = line.replace(CITATION, citation => '\n'.repeat(citation.length))

  RESOURCE_START.lastIndex = 0
  for (let match = RESOURCE_START.exec(text); match; match = RESOURCE_START.exec(text)) {
    const { end, explicit } = findEnd(text, match.index)
    const resource = resourceBetween(text, match.index, end, explicit)
    if (resource) resources.push(resource)
    const ends = resource?.candidates.map(candidate => candidate.end) ?? []
    RESOURCE_START.lastIndex = Math.max(match.index + 1, end, ...ends)
  }
  return resources.sort((a, b) => a.candidates[0]!.start - b.candidates[0]!.start)
}

function citedResource(citation: RegExpExecArray): TerminalResource | undefined {
  const attributes = citation[1]!
  const quoted = CITED_PATH.exec(attributes)?.indices?.[1]
  const path = quoted && parseJson(`"${attributes.slice(...quoted)}"`)
  if (typeof path !== 'string') return undefined
  const offset = citation.index + citation[0].indexOf('{') + 1
  return explicitTerminalResource(path, offset + quoted![0], offset + quoted![1])
}

function resourceBetween(
  line: string,
  start: number,
  end: number,
  explicit: boolean,
): TerminalResource | undefined {
  const text = line.slice(start, end)
  if (text.split('/').every(part => MEASURE.test(part))) return undefined
  // Git names people this way.
  if (line[start - 1] === '<' && MAIL_ADDRESS.test(text)) return undefined
  if (line[end] === '>' && isTagEnd(text, line[start - 1])) return undefined
  const target = explicit ? text : withoutPunctuation(text)
  const resource = explicitTerminalResource(target, start, start + target.length)
  if (!resource) return undefined
  return resource.kind === 'url' ? { ...resource, explicit } : withReadings(line, { ...resource, explicit })
}

/** Whether a text before ">" ends a tag: "</p>", "<br/>" or "<img … />". */
function isTagEnd(text: string, before: string | undefined): boolean {
  return text === '/' || (before === '<' && /^(?:\/[\w.:-]+|[\w.:-]+\/)$/.test(text))
}

/** Paths keep theirs for now, since it may belong to the name, unless it hides that they are names at all. */
function withoutPunctuation(text: string): string {
  const trimmed = text.replace(TRAILING_PUNCTUATION, '')
  return isWebAddress(text) || FILE_NAME.test(withoutSourceLocation(trimmed)) ? trimmed : text
}

/** Where a target ends, and whether the quote or bracket before it says so. */
function findEnd(line: string, start: number): { end: number; explicit: boolean } {
  const limit = Math.min(line.length, start + MAX_TERMINAL_RESOURCE_LENGTH)
  const quote = closingQuote(line, start, limit)
  if (quote !== undefined) return { end: quote, explicit: true }

  const outerCloser = BRACKETS.get(line.charAt(start - 1))
  const isAddress = isWebAddress(line.slice(start, start + 'https://'.length))
  const closers: string[] = []
  for (let end = start; end < limit; end++) {
    const character = line.charAt(end)
    if (/[\s\x00-\x1f\x7f]/.test(character) || QUOTES.has(character)) return { end, explicit: false }
    if (isAddress && !URL_CHARACTER.test(character)) return { end, explicit: false }
    const closer = BRACKETS.get(character)
    if (character === closers.at(-1)) closers.pop()
    else if (closers.length === 0 && character === outerCloser) return { end, explicit: true }
    else if (closer) closers.push(closer)
    else if (character === '>') return { end, explicit: false }
    else if (isAddress && closers.length === 0 && /[)\]}]/.test(character)) return { end, explicit: false }
  }
  return { end: limit, explicit: false }
}

/** The place of the quote that closes the one before the start. An apostrophe within a word opens none. */
function closingQuote(line: string, start: number, limit: number): number | undefined {
  const closer = QUOTES.get(line.charAt(start - 1))
  if (!closer || /\p{L}/u.test(line.charAt(start - 2))) return undefined
  const length = line.slice(start, limit).indexOf(closer)
  return length < 0 ? undefined : start + length
}
