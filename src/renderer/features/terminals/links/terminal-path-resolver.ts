import { shallow } from 'zustand/vanilla/shallow'
import type { Quilfen } from '../../../../bridges/quilfen'
import { putNewest } from '../../../../domain/collections'
import { type SourceLocation, sourceLocationBehind } from '../../../../domain/documents/source-location'
import type { TerminalPathResolution } from '../../../../domain/terminals/terminal-requests'
import type { LinkRange } from '../drawing/overlay-spans'
import type { TerminalLink } from './terminal-link'

/** What a link opens, as far as that is known. */
export interface LinkTarget {
  kind: TerminalLink['kind']
  /** An address, or a path: an absolute one once the machine has been asked. */
  value: string
  range: LinkRange
  isMissing: boolean
  /** The line that stands behind the path. */
  location?: SourceLocation
}

interface Answer {
  resolution: Promise<TerminalPathResolution>
  /** What came of it. */
  known?: TerminalPathResolution
  expiresAt: number
}

const FOUND_HOLDS_MS = 5000
const MISSING_HOLDS_MS = 1000
const MOST_ANSWERS = 128

/** Asks the terminal's machine which reading of a path exists, and remembers the answer for a moment. */
export class TerminalPathResolver {
  readonly #ask: Quilfen['resolveTerminalPath']
  /** By link and folder, the oldest one first. */
  readonly #answers = new Map<string, Answer>()

  constructor(ask: Quilfen['resolveTerminalPath']) {
    this.#ask = ask
  }

  /** What is known without asking. */
  preview(link: TerminalLink, folder: string): LinkTarget {
    return targetOf(link, this.#validAnswer(keyOf(link, folder))?.known)
  }

  async resolve(link: TerminalLink, folder: string): Promise<LinkTarget> {
    if (link.kind === 'url') return targetOf(link, undefined)
    const key = keyOf(link, folder)
    const answer = this.#validAnswer(key) ?? this.#request(key, link, folder)
    return targetOf(link, await answer.resolution)
  }

  /** Files have changed. */
  clear(): void {
    this.#answers.clear()
  }

  #validAnswer(key: string): Answer | undefined {
    const answer = this.#answers.get(key)
    return answer && answer.expiresAt > Date.now() ? answer : undefined
  }

  #request(key: string, { candidates, preferred }: TerminalLink, folder: string): Answer {
    const values = candidates.map(({ value }) => value)
    const resolution = this.#ask(values, folder, preferred).then(known => {
      const isValid = values[known.candidateIndex] !== undefined && known.path.startsWith('/')
      if (!isValid) throw new Error('Invalid terminal path resolution.')
      return known
    })
    const answer: Answer = { resolution, expiresAt: Number.POSITIVE_INFINITY }
    putNewest(this.#answers, key, answer, MOST_ANSWERS)
    resolution.then(
      known => {
        answer.known = known
        answer.expiresAt = Date.now() + (known.found ? FOUND_HOLDS_MS : MISSING_HOLDS_MS)
      },
      () => {
        if (this.#answers.get(key) === answer) this.#answers.delete(key)
      },
    )
    return answer
  }
}

function keyOf({ candidates, preferred }: TerminalLink, folder: string): string {
  return JSON.stringify([folder, preferred, candidates.map(({ value }) => value)])
}

function targetOf(link: TerminalLink, resolution: TerminalPathResolution | undefined): LinkTarget {
  const { value, range } = link.candidates[resolution?.candidateIndex ?? link.preferred]!
  const printed = link.candidates.find(other => other.value !== value && shallow(other.range, range))
  return {
    kind: link.kind,
    value: resolution?.path ?? value,
    range,
    isMissing: resolution?.found === false,
    location: printed && sourceLocationBehind(value, printed.value),
  }
}
