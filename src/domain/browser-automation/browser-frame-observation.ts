/*
 * Folds what embedded documents show, or how they have changed, into the observation or the diff
 * of the page around them, so that one result speaks in one viewport. Controls and regions of a
 * frame pass through its offset; texts and attention lines come along as strings. Joined lists can
 * outgrow the limits of a single page, so the limits are applied to the sum at the end. The diff
 * merge collects the before and after sides of the frames and sends both through the observation
 * merge.
 */
import { quoted } from '../prompts/quoted'
import { type FrameOffset, offsetBrowserElement, offsetRegion } from './frame-offset'
import { newTexts } from './new-texts'
import {
  type BrowserElementDescriptor,
  type BrowserPageDiff,
  type BrowserPageObservation,
  INLINE_MAX_CONTROLS,
  INSPECT_ALL_MAX,
  INSPECT_QUERY_MAX,
  type PageNavigated,
} from './page-observation'

/** What one embedded document shows. */
export interface BrowserFrameObservation {
  host: string
  offset: FrameOffset
  observation: BrowserPageObservation
}

export interface BrowserFrameDiff {
  host: string
  offset: FrameOffset
  diff: BrowserPageDiff | PageNavigated
}

/** Of one frame. */
const FRAME_TEXT_MAX = 4000

/** Makes one page of a document and those embedded in it, the outer ones first. */
export function mergeBrowserFrameObservations(
  top: BrowserPageObservation,
  frames: readonly BrowserFrameObservation[],
  challengeHosts: readonly string[] = [],
): BrowserPageObservation {
  // The attention list is a new array because the loop pushes into it. The other lists are
  // replaced, not pushed to, which leaves `top` as the caller gave it.
  const merged: BrowserPageObservation = {
    ...top,
    attention: [
      ...top.attention,
      ...challengeHosts.map(host => `verification frame ${quoted(host)} — only the user can complete it`),
    ],
  }
  if (frames.length === 0) return merged
  const { viewport } = top
  // Summed from the region counts, so that controls of a frame weigh in the inline decision even
  // where its element list is empty.
  let frameControls = 0
  for (const { host, offset, observation } of frames) {
    const inPage = (element: BrowserElementDescriptor) => offsetBrowserElement(element, offset, viewport)
    merged.attention.push(...observation.attention.map(item => `frame ${quoted(host)}: ${item}`))
    merged.regions = [
      ...merged.regions,
      ...observation.regions.map(region => offsetRegion(region, host, offset, viewport)),
    ]
    merged.dialogs = [...merged.dialogs, ...observation.dialogs]
    merged.dialogElements = { ...merged.dialogElements }
    for (const [ref, elements] of Object.entries(observation.dialogElements)) {
      merged.dialogElements[ref] = elements.map(inPage)
    }
    merged.elements = [...merged.elements, ...observation.elements.map(inPage)]
    for (const { controls } of observation.regions) frameControls += controls
    // While a control of a frame has the focus, the document around it names the frame.
    if (observation.focus && (!merged.focus || merged.focus.tag === 'iframe')) {
      // With the outer frames first, this works down through nesting: an `iframe` in the page
      // gives way to one in the frame, and that to the control inside.
      merged.focus = inPage(observation.focus)
    }
    merged.truncated ||= observation.truncated
    merged.remaining = (merged.remaining ?? 0) + (observation.remaining ?? 0)
    if (observation.text) {
      const text = observation.text.slice(0, FRAME_TEXT_MAX)
      merged.frameTexts = [...(merged.frameTexts ?? []), { host, text }]
    }
    if (observation.action === 'overview' && !observation.inline) merged.inline = false
  }
  keepWithinLimits(merged, top.elements.length + frameControls)
  if (!merged.remaining) delete merged.remaining
  return merged
}

/**
 * Cut elements are added to those already left out: were the limit 5, 7 elements with 2 remaining
 * would become 5 with 4 remaining.
 */
function keepWithinLimits(merged: BrowserPageObservation, controls: number): void {
  const keepFirst = (limit: number) => {
    merged.remaining = (merged.remaining ?? 0) + Math.max(0, merged.elements.length - limit)
    merged.elements = merged.elements.slice(0, limit)
  }
  const { action, rect } = merged
  if (action === 'overview') {
    // One dialog, one frame that is not inline or too many controls in sum is enough to drop the
    // element list; an unset `inline` counts as false.
    merged.inline = merged.inline === true && merged.dialogs.length === 0 && controls <= INLINE_MAX_CONTROLS
    if (!merged.inline) merged.elements = []
  } else if (action === 'inspect' && !merged.region) {
    if (merged.text !== undefined) keepFirst(INSPECT_ALL_MAX)
    else if (merged.html === undefined) keepFirst(INSPECT_QUERY_MAX)
  } else if (action === 'look' && rect) {
    // Both edges count as inside: with x 0 and width 90, a control at 90 stays and one at 91 goes.
    merged.elements = merged.elements.filter(
      ({ x, y }) => x >= rect.x && x <= rect.x + rect.width && y >= rect.y && y <= rect.y + rect.height,
    )
  }
}

export function mergeBrowserFrameDiffs(
  top: BrowserPageDiff,
  frames: readonly BrowserFrameDiff[],
): BrowserPageDiff {
  const { viewport } = top.after
  const merged = {
    ...top,
    added: [...top.added],
    changed: [...top.changed],
    texts: [...top.texts],
    goneTexts: [...top.goneTexts],
    meanwhile: [...top.meanwhile],
    events: [] as string[],
  }
  const before: BrowserFrameObservation[] = []
  const after: BrowserFrameObservation[] = []
  for (const { host, offset, diff } of frames) {
    // The frame joins neither side, so its earlier attention lines are not reported as gone; its
    // texts are compared with an empty list.
    if ('navigated' in diff) {
      merged.events.push(`frame ${quoted(host)} loaded a new page`)
      merged.texts.push(...newTexts([], diff.texts ?? []))
      continue
    }
    const inPage = (element: BrowserElementDescriptor) => offsetBrowserElement(element, offset, viewport)
    merged.added.push(...diff.added.map(inPage))
    merged.changed.push(...diff.changed.map(change => ({ ...change, element: inPage(change.element) })))
    merged.removed += diff.removed
    merged.texts.push(...diff.texts)
    merged.goneTexts.push(...diff.goneTexts)
    merged.meanwhile.push(...diff.meanwhile)
    merged.reordered ||= diff.reordered
    merged.altered ||= diff.altered
    before.push({ host, offset, observation: diff.before })
    after.push({ host, offset, observation: diff.after })
  }
  merged.before = mergeBrowserFrameObservations(top.before, before)
  merged.after = mergeBrowserFrameObservations(top.after, after)
  return merged
}
