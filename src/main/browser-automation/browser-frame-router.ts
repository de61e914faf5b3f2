import type { Protocol } from 'devtools-protocol'
import { browserFrameHost, isBrowserChallengeFrame } from '../../domain/browser-automation/challenge-frames'
import type { BoxSides, PageCommand } from '../../domain/browser-automation/page-command'
import { FRAME_WORLD } from '../../domain/browser-automation/page-names'
import type { PageBox } from '../../domain/browser-automation/page-observation'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import type { PageFrame, PageTools } from '../../shell/page-tools'
import { runPageCommand } from './run-page-command'

/** A document embedded in a page. */
export interface BrowserFrameEntry {
  id: string
  parentId: string
  host: string
  /** 1 for a frame of the page itself. */
  depth: number
  /** Where its viewport lies in that of the page. */
  box: PageBox
}

export interface BrowserFrameListing {
  /** Those that an agent can use, the outer ones first. */
  frames: BrowserFrameEntry[]
  /** Those too small or too deep for that, which can still show a secret. */
  others: BrowserFrameEntry[]
  /** The hosts of bot checks. */
  challenges: string[]
}

const FRAME_MIN_EDGE = 20
const FRAME_DEPTH_MAX = 3
const LISTENER_GROUP = 'quillfen-listeners'
const LISTENER_MAX = 400
const POINTER_EVENTS = new Set([
  'click',
  'mousedown',
  'mouseup',
  'pointerdown',
  'pointerup',
  'touchstart',
  'touchend',
])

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
    const located = await new FrameMap(this.#tools, await this.#tools.frames()).locateAll()
    const usable = new Set<string>()
    const listing: BrowserFrameListing = { frames: [], others: [], challenges: [] }
    for (const entry of located.entries.toSorted((a, b) => a.depth - b.depth)) {
      const isLarge = Math.min(entry.box.width, entry.box.height) >= FRAME_MIN_EDGE
      const isInReach = entry.depth === 1 || usable.has(entry.parentId)
      if (isLarge && isInReach && entry.depth <= FRAME_DEPTH_MAX) {
        usable.add(entry.id)
        listing.frames.push(entry)
      } else listing.others.push(entry)
    }
    listing.challenges = [...new Set(located.challenges)]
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
    const { answer, generation } = await runPageCommand({ ...command, frame: true }, code =>
      this.#tools.run(code, { world: FRAME_WORLD, frame: frameId, gesture: true }),
    ).catch(error => {
      throw new Error('The embedded page could not be read. Run overview again.', { cause: error })
    })
    this.#generations.set(generation, frameId)
    if ('error' in answer) throw new Error(answer.error)
    return answer.value
  }

  /** The boxes of what listens for clicks in the page itself, without a trace in it. */
  async listenerBoxes(): Promise<BoxSides[]> {
    const send = <Result>(method: string, params: object) =>
      this.#tools.send(method, params) as Promise<Result>
    try {
      const { result } = await send<Protocol.Runtime.EvaluateResponse>('Runtime.evaluate', {
        expression: 'document',
        objectGroup: LISTENER_GROUP,
      })
      const { listeners } = await send<Protocol.DOMDebugger.GetEventListenersResponse>(
        'DOMDebugger.getEventListeners',
        { objectId: result.objectId, depth: -1, pierce: true },
      )
      const nodes = listeners
        .filter(({ type }) => POINTER_EVENTS.has(type))
        .flatMap(({ backendNodeId }) => backendNodeId ?? [])
      const boxes = await Promise.all(
        [...new Set(nodes)]
          .slice(0, LISTENER_MAX)
          .map(async backendNodeId => {
            const { model } = await send<Protocol.DOM.GetBoxModelResponse>('DOM.getBoxModel', {
              backendNodeId,
            })
            return boxOfQuad(model.border)
          })
          .map(measured => measured.catch(() => undefined)),
      )
      return boxes.flatMap(box =>
        box && box.width > 0 && box.height > 0 ? [[box.x, box.y, box.width, box.height] as const] : [],
      )
    } catch {
      // The page can be read without them.
      return []
    } finally {
      send('Runtime.releaseObjectGroup', { objectGroup: LISTENER_GROUP }).catch(() => {})
    }
  }
}

/** Finds out where the frames of one moment lie. */
class FrameMap {
  readonly #tools: PageTools
  readonly #frames: ReadonlyMap<string, PageFrame>
  readonly #located = new Map<string, Promise<BrowserFrameEntry | undefined>>()
  readonly #challenges: string[] = []

  constructor(tools: PageTools, frames: readonly PageFrame[]) {
    this.#tools = tools
    this.#frames = new Map(frames.map(frame => [frame.id, frame]))
  }

  async locateAll(): Promise<{ entries: BrowserFrameEntry[]; challenges: string[] }> {
    const entries = await Promise.all([...this.#frames.values()].map(frame => this.#locate(frame)))
    return { entries: entries.filter(entry => entry !== undefined), challenges: this.#challenges }
  }

  #locate(frame: PageFrame): Promise<BrowserFrameEntry | undefined> {
    const known = this.#located.get(frame.id)
    if (known) return known
    const located = this.#find(frame).catch(() => undefined)
    this.#located.set(frame.id, located)
    return located
  }

  /** Nothing for the page itself, for what is not drawn, and for what belongs to the user alone. */
  async #find({ id, parent: parentId, url }: PageFrame): Promise<BrowserFrameEntry | undefined> {
    const parent = this.#frames.get(parentId ?? '')
    if (!parent) return undefined
    const around = parent.parent === undefined ? undefined : await this.#locate(parent)
    if (parent.parent !== undefined && !around) return undefined
    const host = browserFrameHost(url)
    if (isBrowserChallengeFrame(url)) {
      this.#challenges.push(host)
      return undefined
    }
    const box = await this.#measure(id, parent)
    const offset = await this.#offsetOf(parent.processRoot)
    if (!offset) return undefined
    return {
      id,
      parentId: parent.id,
      host,
      depth: (around?.depth ?? 0) + 1,
      box: { ...box, x: box.x + offset.x, y: box.y + offset.y },
    }
  }

  async #measure(frameId: string, { id: parentId }: PageFrame): Promise<PageBox> {
    const { backendNodeId } = (await this.#tools.send(
      'DOM.getFrameOwner',
      { frameId },
      parentId,
    )) as Protocol.DOM.GetFrameOwnerResponse
    const { model } = (await this.#tools.send(
      'DOM.getBoxModel',
      { backendNodeId },
      parentId,
    )) as Protocol.DOM.GetBoxModelResponse
    return boxOfQuad(model.content)
  }

  /** A process measures from the outermost of its own frames. */
  async #offsetOf(processRoot: string): Promise<{ x: number; y: number } | undefined> {
    const root = this.#frames.get(processRoot)
    if (root?.parent === undefined) return { x: 0, y: 0 }
    return (await this.#locate(root))?.box
  }
}

/** Its corners run from the top left one to the right. */
function boxOfQuad([x = 0, y = 0, right = 0, , , bottom = 0]: Protocol.DOM.Quad): PageBox {
  return { x, y, width: right - x, height: bottom - y }
}
