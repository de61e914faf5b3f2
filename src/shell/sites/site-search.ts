import { InTurn } from '../../domain/in-turn'
import { inTime } from '../in-time'
import type { FoundText } from '../page/site-report'
import type { ScriptWorld } from './script-world'

/** A frame that answers later is busy, maybe for ever. */
const ANSWER_LIMIT_MS = 1000

/** Finds a text in all documents of a page, whose matches count as those of one. */
export class SiteSearch {
  readonly #turns = new InTurn()
  #found: (FoundText & { world: ScriptWorld })[] = []
  #active = 0
  #shown: ScriptWorld | undefined

  constructor(
    /** The page's own document comes first. */
    private readonly worlds: () => readonly ScriptWorld[],
    private readonly tell: (match: number, matches: number) => void,
  ) {}

  find(text: string, backwards: boolean, next: boolean): void {
    void this.#turns.run(async () => {
      if (next && this.#matches > 0) {
        this.#active = (this.#active + (backwards ? -1 : 1) + this.#matches) % this.#matches
      } else await this.#search(text)
      this.#show()
      if (text !== '') this.tell(Math.min(this.#active + 1, this.#matches), this.#matches)
    })
  }

  get #matches(): number {
    return this.#found.reduce((sum, { matches }) => sum + matches, 0)
  }

  async #search(text: string): Promise<void> {
    const searches = this.worlds().map(async world => {
      const answer = await inTime(world.run(`findInSite(${JSON.stringify(text)})`), ANSWER_LIMIT_MS)
      return { world, ...(answer?.result.value as FoundText) }
    })
    const answers = await Promise.allSettled(searches)
    this.#found = answers.flatMap(answer =>
      answer.status === 'fulfilled' && answer.value.matches > 0 ? [answer.value] : [],
    )
    // The mark stays in the frame in which it is.
    const place = Math.max(
      0,
      this.#found.findIndex(({ world }) => world === this.#shown),
    )
    const earlier = this.#found.slice(0, place)
    this.#active = earlier.reduce((sum, { matches }) => sum + matches, this.#found[place]?.first ?? 0)
  }

  #show(): void {
    let match = this.#active
    for (const { world, matches } of this.#found) {
      const isHere = match >= 0 && match < matches
      if (isHere) this.#shown = world
      // The frame may have gone.
      world.run(`showInSite(${isHere ? match : ''})`).catch(() => {})
      match -= matches
    }
  }
}
