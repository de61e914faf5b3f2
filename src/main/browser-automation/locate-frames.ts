import type { Protocol } from 'devtools-protocol'
import { browserFrameHost, isBrowserChallengeFrame } from '../../domain/browser-automation/challenge-frames'
import { type FrameOffset, offsetBox } from '../../domain/browser-automation/frame-offset'
import type { PageBox } from '../../domain/browser-automation/page-observation'
import { inTime } from '../../shell/in-time'
import type { PageFrame, PageTools } from '../../shell/page-tools'
import { boxOfQuad } from './box-of-quad'

/** A document embedded in a page. */
export interface BrowserFrameEntry {
  id: string
  parentId: string
  host: string
  /** 1 for a frame of the page itself. */
  depth: number
  /** Where its viewport lies in that of the page. */
  box: FrameBox
  /** The outermost frame of its process, and where that begins. */
  process: { frame: string; offset: FrameOffset }
}

type FrameBox = PageBox & FrameOffset

interface LocatedFrames {
  entries: BrowserFrameEntry[]
  /** The hosts of bot checks. */
  challenges: string[]
}

/** Finds out where the frames of a page lie at this moment. */
export async function locateFrames(tools: PageTools): Promise<LocatedFrames> {
  return new FrameMap(tools, await tools.frames()).locateAll()
}

/** A frame around others may be busy for ever. */
const LIMIT_MS = 1000

class FrameMap {
  readonly #tools: PageTools
  readonly #frames: ReadonlyMap<string, PageFrame>
  readonly #located = new Map<string, Promise<BrowserFrameEntry | undefined>>()
  readonly #challenges: string[] = []

  constructor(tools: PageTools, frames: readonly PageFrame[]) {
    this.#tools = tools
    this.#frames = new Map(frames.map(frame => [frame.id, frame]))
  }

  async locateAll(): Promise<LocatedFrames> {
    const entries = await Promise.all([...this.#frames.values()].map(frame => this.#locate(frame)))
    return {
      entries: entries.filter(entry => entry !== undefined),
      challenges: [...new Set(this.#challenges)],
    }
  }

  #locate(frame: PageFrame): Promise<BrowserFrameEntry | undefined> {
    const known = this.#located.get(frame.id)
    if (known) return known
    const located = inTime(this.#find(frame), LIMIT_MS).catch(() => undefined)
    this.#located.set(frame.id, located)
    return located
  }

  /** Nothing for the page itself, for what is not drawn, and for what belongs to the user alone. */
  async #find({ id, parent: parentId, processRoot, url }: PageFrame): Promise<BrowserFrameEntry | undefined> {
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
    const boxInPage = {
      ...offsetBox(box, offset),
      scaleX: box.scaleX * offset.scaleX,
      scaleY: box.scaleY * offset.scaleY,
    }
    const processOffset = processRoot === id ? boxInPage : await this.#offsetOf(processRoot)
    if (!processOffset) return undefined
    return {
      id,
      parentId: parent.id,
      host,
      depth: (around?.depth ?? 0) + 1,
      box: boxInPage,
      process: { frame: processRoot, offset: processOffset },
    }
  }

  async #measure(frameId: string, { id: parentId }: PageFrame): Promise<FrameBox> {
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
    const drawn = boxOfQuad(model.border)
    return {
      ...boxOfQuad(model.content),
      scaleX: scaleOf(drawn.width, model.width),
      scaleY: scaleOf(drawn.height, model.height),
    }
  }

  /** A process measures from the outermost of its own frames. */
  async #offsetOf(processRoot: string): Promise<FrameOffset | undefined> {
    const root = this.#frames.get(processRoot)
    if (root?.parent === undefined) return { x: 0, y: 0, scaleX: 1, scaleY: 1 }
    return (await this.#locate(root))?.box
  }
}

/** Pages can draw a frame smaller or larger than it is. Its own length comes in whole pixels. */
function scaleOf(drawn: number, own: number): number {
  return Math.abs(drawn - own) < 1 ? 1 : drawn / own
}
