import { parseWebAddress } from '../web-address'

/** Something in a terminal's text that can be opened. */
export interface TerminalResource {
  /** A web address, or a path on the terminal's machine. */
  kind: 'url' | 'resource'
  /** The readings to try, in this order: only that machine knows where a file name ends. */
  candidates: ResourceCandidate[]
  /** The index of the reading that holds until the machine has been asked, and when nothing exists. */
  preferred: number
  /** Whether a quote or bracket marks the end, so that there was nothing to guess. */
  explicit: boolean
}

export interface ResourceCandidate {
  value: string
  /** What it covers of the line, the end exclusive. */
  start: number
  end: number
}

export const MAX_TERMINAL_RESOURCE_LENGTH = 4096
export const MAX_TERMINAL_RESOURCE_CANDIDATES = 8

const CONTROL_CHARACTER = /[\x00-\x1f\x7f]/
const SCHEME = /^[\p{L}\p{N}_+.-]+:/u
const FILE_ENDING = /\.[\p{L}\p{N}_-]{1,16}$/u
/** A place within a file: ":12:5", "(12,5)" of some compilers, "::name" of test runners. */
const SOURCE_LOCATION = /(?:(?::\d+){1,2}|\(\d+(?:,\d+)?\)|::[\w:.[\]-]+)$/

/** Classifies text whose ends are known: a hyperlink's target, a quotation, a selection. */
export function explicitTerminalResource(
  text: string,
  start = 0,
  end = text.length,
): TerminalResource | undefined {
  if (text.length > MAX_TERMINAL_RESOURCE_LENGTH || CONTROL_CHARACTER.test(text)) return undefined
  const isUrl = isWebAddress(text)
  const value = isUrl ? webAddress(text) : pathIn(text)
  if (!value) return undefined
  return {
    kind: isUrl ? 'url' : 'resource',
    candidates: [{ value, start, end }],
    preferred: 0,
    explicit: true,
  }
}

export function isWebAddress(text: string): boolean {
  return /^https?:\/\//i.test(text)
}

export function hasFileEnding(path: string): boolean {
  return FILE_ENDING.test(withoutSourceLocation(path))
}

export function withoutSourceLocation(path: string): string {
  return path.replace(SOURCE_LOCATION, '')
}

function webAddress(text: string): string | undefined {
  return !/\s/.test(text) && parseWebAddress(text)?.hostname ? text : undefined
}

function pathIn(text: string): string | undefined {
  const path = /^(?:file|quilfen):/i.test(text) ? pathInAddress(text) : text
  if (!path || CONTROL_CHARACTER.test(path)) return undefined
  // "main.rs:12" is a file, "mailto:mia" is none.
  if (SCHEME.test(path) && !SOURCE_LOCATION.test(path)) return undefined
  // Slashes and stars alone begin or end a comment far more often than they name a folder.
  if (/^[/*]{2,}$/.test(path)) return undefined
  return path.includes('/') || hasFileEnding(path) ? path : undefined
}

function pathInAddress(text: string): string | undefined {
  const address = parseWebAddress(text)
  if (address?.protocol === 'quilfen:') {
    return ['open', 'edit'].includes(address.hostname)
      ? (address.searchParams.get('path') ?? undefined)
      : undefined
  }
  const isLocal = address?.hostname === '' && address.search === '' && address.hash === ''
  return isLocal ? decodedPath(address.pathname) : undefined
}

function decodedPath(path: string): string | undefined {
  try {
    return decodeURIComponent(path)
  } catch (error) {
    if (error instanceof URIError) return undefined
    throw error
  }
}
