import type { PageCommand } from '../../domain/browser-automation/page-command'
import { FRAME_WORLD } from '../../domain/browser-automation/page-names'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import { inTime } from '../../shell/in-time'
import type { PageTools } from '../../shell/page-tools'
import { type BrowserFrameEntry, locateFrames } from './locate-frames'
import { runPageCommand } from './run-page-command'

export interface BrowserFrameListing {
  /** The frames that an agent can use, the outer ones first. */
  frames: BrowserFrameEntry[]
  /** The frames too small or too deep for that, which can still show a secret. */
  others: BrowserFrameEntry[]
  /** The hosts of bot checks. */
  challenges: string[]
}

const FRAME_MIN_EDGE = 20
const FRAME_DEPTH_MAX = 3
/** One busy frame must not keep an agent from the rest of the page. */
const RUN_LIMIT_MS = 2000

const routers = new WeakMap<BrowserPage, BrowserFrameRouter>()

export function browserFrameRouter(page: BrowserPage): BrowserFrameRouter {
  const router = routers.get(page) ?? new BrowserFrameRouter(pageTools(page))
  routers.set(page, router)
  return router
}

/** Reaches the documents embedded in one page, and remembers which of them gave which references. */
export class BrowserFrameRouter {
  readonly #tools: PageTools
  /** The frame behind each name that stands in front of references. */
  readonly #generations = new Map<string, string>()

  constructor(tools: PageTools) {
    this.#tools = tools
  }

  async frames(): Promise<BrowserFrameListing> {
    const { entries, challenges } = await locateFrames(this.#tools)
    const usable = new Set<string>()
    const listing: BrowserFrameListing = { frames: [], others: [], challenges }
    // Chromium names those beside one another in any order.
    const inOrder = entries.toSorted((a, b) => a.depth - b.depth || a.box.y - b.box.y || a.box.x - b.box.x)
    for (const entry of inOrder) {
      const shorterEdge = Math.min(entry.box.width, entry.box.height)
      const isInReach = entry.depth === 1 || usable.has(entry.parentId)
      if (shorterEdge >= FRAME_MIN_EDGE && isInReach && entry.depth <= FRAME_DEPTH_MAX) {
        usable.add(entry.id)
        listing.frames.push(entry)
      } else if (shorterEdge > 0) listing.others.push(entry)
    }
    return listing
  }

  async locate(frameId: string): Promise<BrowserFrameEntry | undefined> {
    return (await this.frames()).frames.find(({ id }) => id === frameId)
  }

  /** The frame that has given a reference; none for those of the page itself. */
  frameOf(reference: unknown): string | undefined {
    return typeof reference === 'string' ? this.#generations.get(reference.replace(/:.*$/s, '')) : undefined
  }

  async run(frameId: string, command: PageCommand): Promise<unknown> {
    const running = runPageCommand({ ...command, frame: true }, code =>
      this.#tools.run(code, { world: FRAME_WORLD, frame: frameId }),
    )
    const result = await inTime(running, RUN_LIMIT_MS).catch(() => undefined)
    if (!result) throw new Error('The embedded page could not be read. Run overview again.')
    const { answer, generation } = result
    this.#generations.set(generation, frameId)
    if ('error' in answer) throw new Error(answer.error)
    return answer.value
  }
}
