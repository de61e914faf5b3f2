import { parseWebAddress } from '../web-address'

/** What a page has logged or failed to load, in the words for an agent. */
export interface DiagnosticEntry {
  sequence: number
  /** Milliseconds since 1970. */
  time: number
  line: string
}

const MESSAGE_MAX = 240
/** Of a message, before secrets are taken out: a page can write millions of letters, and all keys wait meanwhile. */
const READ_MAX = 10_000
const PATH_SEGMENT_MAX = 40
const OTHER_ADDRESS_MAX = 120

/** An address without what could be a secret in it. */
export function shortenDiagnosticURL(text: string): string {
  const address = parseWebAddress(text)
  if (!address) return text.split(/[?#]/, 1)[0]!.slice(0, OTHER_ADDRESS_MAX)
  const { protocol, origin, pathname } = address
  if (protocol === 'data:' || protocol === 'blob:') return `${protocol}…`
  const path = pathname
    .split('/')
    .map(segment => (segment.length > PATH_SEGMENT_MAX ? '…' : segment))
    .join('/')
  return `${origin === 'null' ? protocol : origin}${path}`
}

const ADDRESS = /\b(?:https?|wss?):\/\/[^\s"'`<>)\]]+/gi
const WEB_TOKEN = /(?<![\w-])eyJ[\w-]{6,}\.[\w-]{6,}\.[\w-]+/g
const CREDENTIALS = /\b(bearer|basic)\s+[\w.~+/=-]{8,}/gi
const NAMED_SECRET =
  /\b((?:access_token|token|api[_-]key|apikey|secret|password|passwd|session|sid|signature|sig|auth)["']?\s*[:=]\s*["']?)[^\s"',;&}]+/gi
const LONG_RUN = /\b[\w+-]{32,}={0,2}/g

/** Pages write tokens and passwords into their logs, which no agent may learn. */
export function redactDiagnostic(text: string): string {
  return text
    .slice(0, READ_MAX)
    .replace(ADDRESS, shortenDiagnosticURL)
    .replace(WEB_TOKEN, '[redacted]')
    .replace(CREDENTIALS, '$1 [redacted]')
    .replace(NAMED_SECRET, '$1[redacted]')
    .replace(LONG_RUN, '[redacted]')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, MESSAGE_MAX)
}

const SHOWN_ENTRIES = 30

export function formatBrowserDiagnostics(entries: readonly DiagnosticEntry[], now: number): string {
  if (entries.length === 0) return 'no console errors, warnings or failed requests since the agent connected'
  const omitted = entries.length - SHOWN_ENTRIES
  return [
    ...(omitted > 0 ? [`(${omitted} older entries omitted)`] : []),
    ...entries.slice(-SHOWN_ENTRIES).map(({ time, line }) => `${ageOf(now - time)} ago ${line}`),
  ].join('\n')
}

function ageOf(milliseconds: number): string {
  const seconds = Math.max(0, Math.round(milliseconds / 1000))
  return seconds < 60 ? `${seconds}s` : `${Math.round(seconds / 60)}m`
}

/** Lines of problems that an action answers at once. */
const INLINE_PROBLEMS = 4

export function inlineProblems(entries: readonly DiagnosticEntry[]): string[] {
  const lines = entries.slice(0, INLINE_PROBLEMS).map(({ line }) => `! ${line}`)
  const others = entries.length - lines.length
  return others > 0 ? [...lines, `! +${others} more console or network problems (action: "logs")`] : lines
}

/** Such as "1.5 KB". */
export function formatBrowserFileSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  const power = Math.min(3, Math.floor(Math.log2(bytes) / 10))
  return `${Math.round((bytes / 1024 ** power) * 10) / 10} ${['KB', 'MB', 'GB'][power - 1]}`
}
