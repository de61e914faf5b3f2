/*
 * Carries out page commands on the page's own document and on the documents embedded in it, and
 * joins the answers into one. A command whose reference came from a frame goes to that frame, and
 * its answer is moved into places of the page. Other observations ask the page first and then its
 * usable frames, leaving out those that fail. Arming and looking remember which frames they
 * touched, so that later commands can read, check or clean up the same ones. One evaluator
 * therefore has to serve all steps of an agent's command.
 */
import {
  type BrowserFrameObservation,
  mergeBrowserFrameDiffs,
  mergeBrowserFrameObservations,
} from '../../domain/browser-automation/browser-frame-observation'
import {
  clippedBox,
  type FrameOffset,
  offsetBrowserElement,
  offsetPoint,
  type Point,
  pointWithin,
} from '../../domain/browser-automation/frame-offset'
import type { BoxSides, PageCommand } from '../../domain/browser-automation/page-command'
import {
  type BrowserElementDescriptor,
  type BrowserPageDiff,
  type BrowserPageObservation,
  NO_VISIBLE_AREA,
  type PageNavigated,
  type PageSettleState,
  REFERENCE_EXPIRED,
} from '../../domain/browser-automation/page-observation'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import type { PointerPlace } from '../../shell/page-tools'
import { type BrowserFrameListing, type BrowserFrameRouter, browserFrameRouter } from './browser-frame-router'
import { findPressListeners } from './click-listeners'
import { evaluateTopDocument, requireControl } from './evaluate-top-document'
import type { BrowserFrameEntry } from './locate-frames'
import { untilPainted } from './until-painted'

const OBSERVATIONS = ['overview', 'inspect', 'look', 'collect']
/** What these find is better for knowing which elements listen for clicks. */
const LISTENING_ACTIONS = [...OBSERVATIONS, 'arm', 'diff', 'point', 'hover']
/** Their answers hold no place in the page. */
const PLACELESS_ACTIONS = [
  'check-state',
  'select-option',
  'upload-target',
  'upload-unmark',
  'wait-condition',
  'scroll',
]
/**
 * Covers what must not be seen but draws no marks, for documents that the agent has not asked to
 * look at.
 */
const ONLY_MASKS: PageCommand = { action: 'look', marks: false }
const NO_FIELD = 'Focus an editable field first (click or fill it).'

/** These undo what a command has done to the page, also when the agent's control has ended meanwhile. */
const CLEANUP_ACTIONS = ['disarm', 'remove-marks', 'upload-unmark']

/** Runs a page command as if the page were one document. */
export type EvaluatePage = <Value>(command: PageCommand) => Promise<Value>

/** One for each command of an agent. `active` tells whether the agent may still act. */
export function createBrowserPageEvaluator(page: BrowserPage, active: () => boolean): EvaluatePage {
  const evaluator = new PageEvaluator(page, active)
  return <Value>(command: PageCommand) => evaluator.evaluate(command) as Promise<Value>
}

/**
 * What a document answers for a point. `frame` is set when an embedded frame lies there, and the
 * search has to go on inside it.
 */
interface PointAnswer extends PointerPlace {
  frame?: string
  ref?: string
  region?: string
  target?: BrowserElementDescriptor
}

/**
 * Holds what one step leaves for the next. Arming fills `#armed`, from which diff, settle and the
 * wait for a text read; drawing fills `#marked` and `#hidden`, which the cleanup and the mask
 * check need.
 */
class PageEvaluator {
  readonly #page: BrowserPage
  readonly #active: () => boolean
  readonly #router: BrowserFrameRouter
  /** The frames whose changes are watched. */
  #armed: BrowserFrameEntry[] = []
  /** Those among them of which the agent has heard nothing yet. */
  readonly #new = new Set<string>()
  /** The frames into which something has been drawn. */
  #marked: BrowserFrameEntry[] = []
  /** The frames that are hidden as a whole. */
  readonly #hidden = new Set<string>()

  constructor(page: BrowserPage, active: () => boolean) {
    this.#page = page
    this.#active = active
    this.#router = browserFrameRouter(page)
  }

  async evaluate(command: PageCommand): Promise<unknown> {
    const { action } = command
    // A reference goes before a region. The result is undefined when neither came from a frame,
    // and the command then belongs to the page itself.
    const owner = this.#router.frameOf(command.ref) ?? this.#router.frameOf(command.region)
    // Comes before all other routes, since those check the agent's control and would refuse to
    // clean up once it has ended.
    if (CLEANUP_ACTIONS.includes(action)) return this.#cleanUp(command, owner)
    switch (action) {
      case 'arm':
        return this.#arm(command, owner)
      case 'diff':
        return this.#diff(command)
      case 'settle':
        return this.#settle(command)
      case 'look':
        return this.#look(command, owner)
      case 'is-masked':
        return this.#isMasked(command)
    }
    if (owner !== undefined) return this.#routed(owner, command)
    if (action === 'wait-condition' && command.for === 'text') return this.#waitForText(command)
    if (action === 'type-target') return this.#typeTarget(command)
    if (action === 'point') return this.#point(command)
    // An inspect of one part of the page's own document needs no frames. Without a reference or
    // region it covers the whole page, so the frames are merged in.
    const isOfPart = action === 'inspect' && (command.ref !== undefined || command.region !== undefined)
    if (OBSERVATIONS.includes(action) && !isOfPart) return this.#observe(command)
    return this.#top(command)
  }

  async #top<Value>(command: PageCommand): Promise<Value> {
    const isListening = LISTENING_ACTIONS.includes(command.action)
    // The listeners are looked up anew for each such command and travel with it as additional
    // fields.
    const complete = isListening
      ? { ...command, ...(await findPressListeners(pageTools(this.#page))) }
      : command
    return evaluateTopDocument<Value>(this.#page, complete, this.#active)
  }

  async #inFrame<Value>(frame: BrowserFrameEntry, command: PageCommand): Promise<Value> {
    this.#requireControl()
    const value = await this.#router.run(frame.id, command)
    // Control can end while the frame answers, so it is checked again before the answer is used.
    this.#requireControl()
    return value as Value
  }

  #requireControl(): void {
    requireControl(this.#page, this.#active)
  }

  /** A frame that cannot be read, because it has moved on, is left out. */
  async #observeFrames(
    frames: readonly BrowserFrameEntry[],
    command: PageCommand,
  ): Promise<{ frame: BrowserFrameEntry; observed: BrowserFrameObservation }[]> {
    // One frame that fails must not lose the answers of the others, which stay matched to their
    // frames by index.
    const answers = await Promise.allSettled(
      frames.map(frame => this.#inFrame<BrowserPageObservation>(frame, command)),
    )
    // Lost control also rejects the single answers, and would otherwise look like a page whose
    // frames cannot be read.
    this.#requireControl()
    return frames.flatMap((frame, index) => {
      const answer = answers[index]!
      if (answer.status === 'rejected') return []
      return [{ frame, observed: { host: frame.host, offset: frame.box, observation: answer.value } }]
    })
  }

  async #observe(command: PageCommand): Promise<BrowserPageObservation> {
    const top = await this.#top<BrowserPageObservation>(command)
    // A page that reports no frames spares the search for them.
    if (!top.frames) return top
    const { frames, challenges } = await this.#router.frames()
    const answers = await this.#observeFrames(frames, command)
    return mergeBrowserFrameObservations(
      top,
      answers.map(({ observed }) => observed),
      challenges,
    )
  }

  async #arm(command: PageCommand, owner: string | undefined): Promise<BrowserPageObservation> {
    // Emptied first, so that a failed arming leaves no frames of an earlier one to be compared.
    this.#armed = []
    // The reference means something only in the frame that gave it, so the page is armed without
    // it.
    const { ref: _, ...bare } = command
    const top = await this.#top<BrowserPageObservation>(owner === undefined ? command : bare)
    if (!top.frames && owner === undefined) return mergeBrowserFrameObservations(top, [])
    const { frames } = await this.#router.frames()
    const ownerFrame = frames.find(({ id }) => id === owner)
    if (owner !== undefined && !ownerFrame) throw new Error(REFERENCE_EXPIRED)
    const [own, others] = await Promise.all([
      ownerFrame && this.#inFrame<BrowserPageObservation>(ownerFrame, command),
      this.#observeFrames(
        frames.filter(frame => frame !== ownerFrame),
        { action: 'arm', sinceTold: command.sinceTold },
      ),
    ])
    const answers = new Map(others.map(({ frame, observed }) => [frame, observed]))
    if (ownerFrame && own) {
      answers.set(ownerFrame, { host: ownerFrame.host, offset: ownerFrame.box, observation: own })
    }
    // Only frames that have answered are watched, in the order of the listing and not in that of
    // the answers.
    this.#armed = frames.filter(frame => answers.has(frame))
    for (const [{ id }, { observation }] of answers) if (observation.isNew) this.#new.add(id)
    return mergeBrowserFrameObservations(
      top,
      this.#armed.map(frame => answers.get(frame)!),
    )
  }

  async #diff(command: PageCommand): Promise<BrowserPageDiff | PageNavigated> {
    const top = await this.#top<BrowserPageDiff | PageNavigated>(command)
    // After a navigation the frames armed before belong to the old page, so there is nothing to
    // compare them with.
    if ('navigated' in top || this.#armed.length === 0) return top
    const { frames } = await this.#router.frames()
    const diffs = await Promise.all(
      this.#armed.map(async armed => {
        // Looked up again by id, since a frame may have moved, or gone, since it was armed.
        const current = frames.find(({ id }) => id === armed.id)
        const isKnown = !this.#new.has(armed.id)
        const told =
          current && isKnown
            ? await this.#inFrame<BrowserPageDiff | PageNavigated>(current, command).catch(() => undefined)
            : undefined
        // A frame that is new to the agent, has navigated or fails to answer is read afresh. For
        // one that has gone, `current` is undefined and the result is a navigation without texts.
        const diff = told && !('navigated' in told) ? told : await this.#readNew(current)
        return { host: armed.host, offset: (current ?? armed).box, diff }
      }),
    )
    // The failures caught for single frames may have come from lost control, which must end the
    // command.
    this.#requireControl()
    return mergeBrowserFrameDiffs(top, diffs)
  }

  /** From now on its changes count. */
  async #readNew(frame: BrowserFrameEntry | undefined): Promise<PageNavigated> {
    // Reading the overview also makes a failure harmless to the diff: the frame then counts as
    // navigated, with its texts undefined.
    const overview = frame && this.#inFrame<BrowserPageObservation>(frame, { action: 'overview' })
    const observation = await overview?.catch(() => undefined)
    return { navigated: true, texts: observation?.texts }
  }

  async #settle(command: PageCommand): Promise<PageSettleState | PageNavigated> {
    const state = await this.#top<PageSettleState | PageNavigated>(command)
    if ('navigated' in state) return state
    for (const frame of this.#armed) {
      const inner = await this.#askArmed<PageSettleState | PageNavigated>(frame, command)
      if (!inner || 'navigated' in inner) continue
      // The page is as restless as its most restless part. With last changes at 1200 and 1500 and
      // counts of 2 and 3, the state becomes 1500 and 5, and one busy frame makes the whole busy.
      state.lastMutation = Math.max(state.lastMutation, inner.lastMutation)
      state.mutations += inner.mutations
      state.busy ||= inner.busy
      state.hasMissed ||= inner.hasMissed
    }
    return state
  }

  async #waitForText(command: PageCommand): Promise<boolean> {
    if (await this.#top<boolean>(command)) return true
    for (const frame of this.#armed) {
      if (await this.#askArmed<boolean>(frame, command)) return true
    }
    return false
  }

  /** Nothing when the frame has gone or moved on. */
  async #askArmed<Value>(frame: BrowserFrameEntry, command: PageCommand): Promise<Value | undefined> {
    this.#requireControl()
    // Only the frame's own failure becomes undefined. The control checks stand outside the catch,
    // so losing control still throws.
    const answer = await this.#router.run(frame.id, command).catch(() => undefined)
    this.#requireControl()
    return answer as Value | undefined
  }

  async #cleanUp(command: PageCommand, owner: string | undefined): Promise<unknown> {
    // This is the field's own array, not a copy, so `splice(0)` empties the field as well: a
    // second cleanup of the same kind does not ask those frames again. `upload-unmark` has no list
    // and relies on its owner.
    const touched = { disarm: this.#armed, 'remove-marks': this.#marked }[command.action] ?? []
    const frames = touched.splice(0).map(({ id }) => id)
    if (owner !== undefined) frames.push(owner)
    // Goes to the router directly, because `#inFrame` would demand control. A frame that has gone
    // does not keep the others from being cleaned.
    await Promise.allSettled(frames.map(id => this.#router.run(id, command)))
    // `active` is not passed here, so that the end of the agent's control does not stop the
    // cleanup.
    return owner === undefined ? evaluateTopDocument(this.#page, command) : {}
  }

  /** Sends a command to the frame that has given its reference. */
  async #routed(owner: string, command: PageCommand): Promise<unknown> {
    const { action } = command
    const frame = await this.#router.locate(owner)
    if (!frame) {
      // What it waits for has gone with its document.
      if (action === 'wait-condition') return true
      throw new Error(REFERENCE_EXPIRED)
    }
    const answer = await this.#inFrame<unknown>(frame, command)
    if (PLACELESS_ACTIONS.includes(action)) return answer
    // The frame itself moves when something in it is brought into view.
    const present = (await this.#router.locate(owner)) ?? frame
    const { box } = present
    // An observation holds many places, so all of them are moved, while the other actions below
    // answer with a single point.
    if (action === 'inspect') return this.#inViewport(answer as BrowserPageObservation, box)
    if (!isPoint(answer)) return answer
    const point = offsetPoint(answer, box)
    if (action === 'hover' || action === 'click') {
      // A frame cannot see what the page has laid over it.
      const isOnTop = await this.#top<boolean>({ action: 'frame-at', ...point })
      if (!isOnTop) throw new Error('Element is covered. Inspect the page again.')
    }
    // The spread order matters: the point in the page replaces the frame's own x and y, and
    // `inFrame` keeps the place for input.
    return { ...answer, ...point, inFrame: placeIn(present, point) }
  }

  /** What one frame has answered, in places of the page. */
  async #inViewport(
    observation: BrowserPageObservation,
    offset: FrameOffset,
  ): Promise<BrowserPageObservation> {
    const viewport = await this.#top<{ width: number; height: number }>({ action: 'viewport' })
    const rect = observation.rect && clippedBox(observation.rect, offset, viewport)
    // The target may lie wholly outside what the viewport shows of its frame, and then there is
    // nothing to take a picture of.
    if (observation.rect && !rect) throw new Error(NO_VISIBLE_AREA)
    return {
      ...observation,
      rect,
      elements: observation.elements.map(element => offsetBrowserElement(element, offset, viewport)),
    }
  }

  /** A picture shows all documents, so each covers what is the user's alone, whichever is looked at. */
  async #look(command: PageCommand, owner: string | undefined): Promise<BrowserPageObservation> {
    const observation = await (owner === undefined
      ? this.#lookAtPage(command)
      : this.#lookIntoFrame(command, owner))
    // What was drawn has to reach the screen before the caller takes its picture, or the picture
    // could show the state before it.
    await untilPainted(
      this.#page,
      this.#marked.map(({ id }) => id),
    )
    this.#requireControl()
    return observation
  }

  async #lookAtPage(command: PageCommand): Promise<BrowserPageObservation> {
    const top = await this.#top<BrowserPageObservation>(command)
    const listing = await this.#router.frames()
    const { marks } = command
    const observed = await this.#draw(listing.frames, { action: 'look', marks })
    // These frames are covered but not described, so their answers are not merged into the
    // observation.
    await this.#draw(listing.others, ONLY_MASKS)
    return mergeBrowserFrameObservations(top, observed, listing.challenges)
  }

  async #lookIntoFrame(command: PageCommand, owner: string): Promise<BrowserPageObservation> {
    const frame = await this.#router.locate(owner)
    if (!frame) throw new Error(REFERENCE_EXPIRED)
    // Noted before the frame is asked, so that the cleanup reaches it even when the look fails
    // halfway.
    this.#marked.push(frame)
    const answer = await this.#inFrame<BrowserPageObservation>(frame, command)
    // The page around it may have moved to bring the target into view, so the others come afterwards.
    const { frames, others } = await this.#router.frames()
    await this.#top(ONLY_MASKS)
    await this.#draw(
      [...frames, ...others].filter(({ id }) => id !== owner),
      ONLY_MASKS,
    )
    // The box from the second listing is the current one. The first serves when the frame is no
    // longer listed as usable.
    const { box } = frames.find(({ id }) => id === owner) ?? frame
    return this.#inViewport(answer, box)
  }

  /** What a frame cannot cover itself is covered with the whole frame. */
  async #draw(
    frames: readonly BrowserFrameEntry[],
    command: PageCommand,
  ): Promise<BrowserFrameObservation[]> {
    this.#marked.push(...frames)
    const answers = await this.#observeFrames(frames, command)
    const drawn = new Set(answers.map(({ frame }) => frame))
    // A frame without an answer may have drawn nothing, so the page lays a cover over its whole
    // box. Its id is kept for the later mask check.
    const hidden = frames.filter(frame => !drawn.has(frame))
    for (const { id } of hidden) this.#hidden.add(id)
    if (hidden.length > 0) await this.#top({ action: 'cover', covers: hidden.map(sidesOf) })
    return answers.map(({ observed }) => observed)
  }

  /** Frames may have come since, or loaded another page. */
  async #isMasked(command: PageCommand): Promise<boolean> {
    const { frames, others } = await this.#router.frames()
    const all = [...frames, ...others]
    // The boxes are read again, so the page checks its covers against where the hidden frames lie
    // now.
    const covers = all.filter(({ id }) => this.#hidden.has(id)).map(sidesOf)
    const open = all.filter(({ id }) => !this.#hidden.has(id))
    const answers = await Promise.all([
      this.#top<boolean>({ ...command, covers }),
      ...open.map(({ id }) => this.#router.run(id, command).catch(() => false)),
    ])
    this.#requireControl()
    return answers.every(Boolean)
  }

  async #typeTarget(command: PageCommand): Promise<unknown> {
    const target = await this.#top<{ frame?: string }>(command)
    // Without `frame` the page itself has answered for the field. Otherwise the usable frames are
    // asked in turn, outer ones first, and the first that has an answer wins.
    if (target.frame === undefined) return target
    for (const frame of (await this.#router.frames()).frames) {
      const inner = await this.#askArmed<unknown>(frame, command)
      if (inner) return inner
    }
    throw new Error(NO_FIELD)
  }

  /** Finds what lies at a point of the page, through all frames that lie there. */
  async #point(command: PageCommand): Promise<PointAnswer> {
    const x = Number(command.x)
    const y = Number(command.y)
    let answer = await this.#top<PointAnswer>(command)
    let listing: BrowserFrameListing | undefined
    let entered: BrowserFrameEntry | undefined
    // Each round enters a frame directly inside the one before, so the search goes one level
    // deeper until a document reports no further frame at the point. The listing is fetched once,
    // and not at all when the first answer names no frame.
    while (answer.frame !== undefined) {
      listing ??= await this.#router.frames()
      entered = innermostAt(listing.frames, entered, { x, y })
      if (!entered) throw new Error('This embedded frame cannot be controlled. Ask the user to act in it.')
      const { box } = entered
      answer = await this.#inFrame<PointAnswer>(entered, { ...command, ...pointWithin({ x, y }, box) })
      if (answer.target) {
        // Infinite sides keep the viewport from cutting the target's box, so it is moved but not
        // clipped.
        const unbounded = { width: Number.POSITIVE_INFINITY, height: Number.POSITIVE_INFINITY }
        answer.target = offsetBrowserElement(answer.target, box, unbounded)
      }
    }
    // The point asked for replaces the x and y of the innermost frame, which are measured from
    // that frame's corner.
    return { ...answer, x, y, inFrame: entered && placeIn(entered, { x, y }) }
  }
}

function placeIn({ process: { frame, offset } }: BrowserFrameEntry, point: Point): PointerPlace['inFrame'] {
  // Measured from the offset of the process that draws the frame, which need not be the corner of
  // the frame's own box.
  return { frame, ...pointWithin(point, offset) }
}

function sidesOf({ box }: BrowserFrameEntry): BoxSides {
  return [box.x, box.y, box.width, box.height]
}

/** Of the frames at a point that lie directly in the one entered last, the smallest. */
function innermostAt(
  frames: readonly BrowserFrameEntry[],
  entered: BrowserFrameEntry | undefined,
  { x, y }: Point,
): BrowserFrameEntry | undefined {
  // Frames side by side can overlap, and the smallest one is taken. The left and top edges belong
  // to a box, the right and bottom ones do not: a box at x 100 with width 200 holds 100 to just
  // under 300.
  const area = ({ box }: BrowserFrameEntry) => box.width * box.height
  return frames
    .filter(({ parentId, depth }) => (entered ? parentId === entered.id : depth === 1))
    .filter(({ box }) => x >= box.x && x < box.x + box.width && y >= box.y && y < box.y + box.height)
    .toSorted((a, b) => area(a) - area(b))[0]
}

function isPoint(value: unknown): value is Point {
  // Null and undefined become an empty object, so they answer false instead of throwing.
  const { x, y } = (value ?? {}) as Partial<Point>
  return typeof x === 'number' && typeof y === 'number'
}
