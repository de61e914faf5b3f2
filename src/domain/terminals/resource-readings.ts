import {
  explicitTerminalResource,
  hasFileEnding,
  MAX_TERMINAL_RESOURCE_CANDIDATES,
  MAX_TERMINAL_RESOURCE_LENGTH,
  type ResourceCandidate,
  type TerminalResource,
  withoutSourceLocation,
} from './terminal-resource'

/** The closing bracket for each opening one. */
export const BRACKETS: ReadonlyMap<string, string> = new Map([
  ['(', ')'],
  ['[', ']'],
  ['{', '}'],
  ['<', '>'],
  ['（', '）'],
  ['［', '］'],
  ['「', '」'],
])

const CLOSERS = new Set(BRACKETS.values())
const PROSE_PUNCTUATION = /[.,;!:，。；！：]+$/

// Korean writes particles directly behind a word, and so behind a path.
const PARTICLES = [
  ...['에서는', '에서도', '으로는', '으로', '에서', '에는', '에도', '까지', '부터', '로는'],
  ...['을', '를', '은', '는', '이', '가', '도', '에', '로', '와', '과', '만'],
].sort((a, b) => a.length - b.length)
const MAX_HANGUL_SUFFIX = 3

/** Verbs that ask to open or to look at what stands before them. */
const PROSE_CONTINUATION = /^\s(?:여세요|열어|열면|열고|열기|확인|접속|방문|참고|수정|실행|보세요)/

/** "x.ts:3-9", "x.ts#L3" and the beginning of grep's "x.ts:3:text". */
const PATH_WITH_LINES = /^([^:#]+)(?::\d+(?:[:-]\d+)?(?=:|$)|#L\d+(?:-L?\d+)?$)/

/** The sides of a diff, and the sign by which agents are shown a file. */
const PATH_MARK = /^(?:[ab]\/|@)/

/** How far a name with blanks is followed. */
const NEXT_WORDS = /^(?: +[^\s<>"'`]+){1,4}/

/** Whether a word begins as paths and addresses do, and so is not the rest of one. */
export function startsNewTarget(word: string): boolean {
  return /^(?:~?\/|\.{1,2}\/|\p{L}[\p{L}\p{N}_+.-]*:)/u.test(word)
}

/** Adds the other ways to read a path in a line, the longest first, and marks the most likely one. */
export function withReadings(line: string, resource: TerminalResource): TerminalResource {
  const first = resource.candidates[0]!
  const text = line.slice(first.start, first.end)
  const readings = new Readings(first)
  if (resource.explicit) {
    readings.add(text, 'likely')
    addToolReadings(readings, text)
  } else {
    addProseReadings(readings, text)
    addToolReadings(readings, stripUnmatchedClosers(text.replace(PROSE_PUNCTUATION, '')))
    addSpaceReadings(readings, text, line.slice(first.end, first.start + MAX_TERMINAL_RESOURCE_LENGTH))
  }
  return { ...resource, ...readings.longestFirst() }
}

/** Readings without what belongs to the sentence around the path. */
function addProseReadings(readings: Readings, text: string): void {
  const path = text.replace(PROSE_PUNCTUATION, '')
  readings.add(path, 'likely')

  const { length } = attachedHangul(path)
  for (let count = 1; count <= Math.min(length, MAX_HANGUL_SUFFIX); count++) {
    const rest = path.slice(0, -count)
    readings.add(rest, count === length && !rest.endsWith('/') ? 'likely' : 'possible')
  }
  for (const particle of length === 0 ? PARTICLES : []) {
    if (!path.endsWith(particle)) continue
    const rest = path.slice(0, -particle.length)
    readings.add(rest, rest.endsWith('/') ? 'possible' : 'likely')
  }

  for (const length of readings.lengths()) {
    const reading = text.slice(0, length)
    const balanced = stripUnmatchedClosers(reading)
    if (balanced === reading) continue
    readings.add(balanced, 'likely')
    readings.add(balanced.replace(PROSE_PUNCTUATION, ''), 'likely')
  }
}

/** Readings without what tools write around a path. Since a file may be called so, none is the likely one. */
function addToolReadings(readings: Readings, text: string): void {
  const [covered = text, path = text] = PATH_WITH_LINES.exec(text) ?? []
  if (withoutSourceLocation(text) !== path) readings.addPart(path, covered.length)
  if (PATH_MARK.test(path))
    readings.addPart(withoutSourceLocation(path).replace(PATH_MARK, ''), covered.length)
}

/** Readings that go on through the next words, for names with blanks. */
function addSpaceReadings(readings: Readings, text: string, following: string): void {
  const bare = text.replace(PROSE_PUNCTUATION, '')
  const isComplete = text.endsWith('/') || hasFileEnding(PATH_WITH_LINES.exec(bare)?.[1] ?? bare)
  if (isComplete || attachedHangul(text) !== '' || PROSE_CONTINUATION.test(following)) return
  let reading = text
  for (const word of NEXT_WORDS.exec(following)?.[0].match(/ +[^ ]+/g) ?? []) {
    if (startsNewTarget(word.trimStart())) return
    reading += word
    const path = reading.replace(PROSE_PUNCTUATION, '')
    const { length } = attachedHangul(path)
    if (length > MAX_HANGUL_SUFFIX) return
    readings.add(path.slice(0, path.length - length).trimEnd(), 'possible')
    if (length > 0) return
  }
}

/** The Hangul at the end of a name that begins with other letters. */
function attachedHangul(path: string): string {
  const name = path.slice(path.lastIndexOf('/') + 1)
  const hangul = /\p{Script=Hangul}*$/u.exec(name)![0]
  return hangul.length < name.length ? hangul : ''
}

/** Brackets in file names come in pairs; what is closed but never opened belongs to the text around the path. */
function stripUnmatchedClosers(text: string): string {
  const expected: string[] = []
  const unmatched = new Set<number>()
  for (let index = 0; index < text.length; index++) {
    const character = text.charAt(index)
    const closer = BRACKETS.get(character)
    if (character === expected.at(-1)) expected.pop()
    else if (closer) expected.push(closer)
    else if (CLOSERS.has(character)) unmatched.add(index)
  }
  let end = text.length
  while (unmatched.has(end - 1)) end--
  return text.slice(0, end)
}

/** Readings of one target. All begin where it begins. */
class Readings {
  readonly #candidates: ResourceCandidate[]
  #likeliest: ResourceCandidate

  constructor(first: ResourceCandidate) {
    this.#candidates = [first]
    this.#likeliest = first
  }

  /** How much of the line each reading covers. */
  lengths(): number[] {
    return this.#candidates.map(({ start, end }) => end - start)
  }

  /** Also adds the file that a line and column belong to. Of several likely readings the last one wins. */
  add(text: string, likelihood: 'likely' | 'possible'): void {
    for (const path of new Set([text, withoutSourceLocation(text)])) {
      const candidate = this.#candidateFor(path, text.length)
      if (candidate && likelihood === 'likely') this.#likeliest = candidate
    }
  }

  /** A path that is only a part of the text that it covers. */
  addPart(path: string, length: number): void {
    this.#candidateFor(path.includes('/') || path === '' ? path : `./${path}`, length)
  }

  longestFirst(): Pick<TerminalResource, 'candidates' | 'preferred'> {
    const candidates = this.#candidates.toSorted((a, b) => b.end - a.end || b.value.length - a.value.length)
    return { candidates, preferred: candidates.indexOf(this.#likeliest) }
  }

  #candidateFor(path: string, length: number): ResourceCandidate | undefined {
    if (this.#candidates.length >= MAX_TERMINAL_RESOURCE_CANDIDATES) return undefined
    const { start } = this.#candidates[0]!
    const resource = explicitTerminalResource(path, start, start + length)
    if (resource?.kind !== 'resource') return undefined
    const [added] = resource.candidates as [ResourceCandidate]
    const known = this.#candidates.find(({ value, end }) => value === added.value && end === added.end)
    if (!known) this.#candidates.push(added)
    return known ?? added
  }
}
