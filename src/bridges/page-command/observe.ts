/*
 * Builds the snapshot from which page commands answer. One walk yields the controls, regions are
 * found from that walk, and both feed the page facts and the function that describes single
 * elements. `page` comes with empty `elements`, which callers fill with what they choose to
 * describe. `overview` and `collect` are two such callers: one lists controls only on a short
 * page, the other lists them all.
 */
import type { PageCommand } from '../../domain/browser-automation/page-command'
import {
  type BrowserElementDescriptor,
  type BrowserPageObservation,
  INLINE_MAX_CONTROLS,
} from '../../domain/browser-automation/page-observation'
import { attentionItems, type Dialog } from './attention'
import { describe } from './describe'
import { composedContains, focusedElement, isOwned } from './element-tests'
import { withSingleSpaces } from './element-text'
import { noteValues } from './field-values'
import { entryNotes } from './list-entries'
import { findRegions, inDocumentOrder, isDialog, type Region } from './regions'
import { type Walk, walkDocument } from './walk'

const ATTENTION_MAX = 8
const TITLE_MAX = 500
/** Smaller frames hold nothing that an agent could use. */
const FRAME_MIN_EDGE = 20

export interface Observed {
  walk: Walk
  regions: readonly Region[]
  /** What every observation tells, without any controls. */
  page: BrowserPageObservation
  /**
   * Except under `collect`, this also records the list entry the element stands in, so call it for
   * what the agent gets to read.
   */
  describe(element: Element): BrowserElementDescriptor
}

/** Looks at the whole document, without changing anything in it. */
export function observe(command: PageCommand): Observed {
  const { action, frame = false } = command
  const walk = walkDocument(command)
  const { controls, clickable } = walk
  const found = findRegions(walk)
  const regions = inDocumentOrder(found, walk)
  // For a control in several regions the last one wins, as a later key replaces an earlier one in
  // a Map.
  const regionOf = new Map(
    regions.flatMap(({ controls, summary }) => controls.map(control => [control, summary.ref])),
  )
  const focused = focusedElement(frame)
  const around = { clickable, focused, regionOf }
  const describeHere = (element: Element) => describe(element, around)
  // `collect` makes no notes, so the readings of what the agent was told earlier stay in place for
  // comparison.
  const note = action === 'collect' ? undefined : entryNotes(controls)
  if (action !== 'collect') noteValues(controls)
  const tell = (element: Element) => {
    note?.(element)
    return describeHere(element)
  }

  const dialogs = openDialogs(found)
  const attention = attentionItems(walk, regions, dialogs)
  // With 11 items, 3 are hidden: the first 8 stay and "+3 more" becomes the ninth. `collect` keeps
  // them all.
  const hidden = attention.length - ATTENTION_MAX
  if (action !== 'collect' && hidden > 0) attention.splice(ATTENTION_MAX, hidden, `+${hidden} more`)
  // The focused element is described without an entry note, even though it is a listed control.
  const isFocusListed = focused && controls.includes(focused) && !isOwned(focused)
  // Controls in dialogs get entry notes only in an overview. A control inside nested dialogs is
  // listed under each of them.
  return {
    walk,
    regions,
    describe: tell,
    page: {
      action,
      url: location.href,
      title: withSingleSpaces(document.title).slice(0, TITLE_MAX),
      viewport: {
        width: innerWidth,
        height: innerHeight,
        scrollX: Math.round(scrollX),
        scrollY: Math.round(scrollY),
        pageHeight: document.documentElement.scrollHeight,
      },
      regions: regions.map(({ summary }) => summary),
      attention,
      dialogs: dialogs.map(({ ref }) => ref),
      dialogElements: Object.fromEntries(
        dialogs.map(({ root, ref }) => [
          ref,
          controls
            .filter(control => composedContains(root, control))
            .map(action === 'overview' ? tell : describeHere),
        ]),
      ),
      focus: isFocusListed ? describeHere(focused) : undefined,
      truncated: walk.isTruncated,
      frames: controls.filter(isRenderedFrame).length,
      elements: [],
    },
  }
}

/**
 * Several regions may share one dialog as their root; the first gives its ref and name, so each
 * dialog is listed once.
 */
function openDialogs(regions: readonly Region[]): Dialog[] {
  const dialogs = new Map<Element, Dialog>()
  for (const { root, summary } of regions) {
    if (isDialog(root) && !dialogs.has(root))
      dialogs.set(root, { root, ref: summary.ref, name: summary.name })
  }
  return [...dialogs.values()]
}

function isRenderedFrame(element: Element): boolean {
  return (
    element.localName === 'iframe' &&
    element.clientWidth >= FRAME_MIN_EDGE &&
    element.clientHeight >= FRAME_MIN_EDGE
  )
}

export function overview(command: PageCommand): BrowserPageObservation {
  const { walk, page, describe } = observe(command)
  // A short page with an open dialog or a truncated walk still lists its controls, though `inline`
  // is false.
  const isShort = walk.controls.length <= INLINE_MAX_CONTROLS
  return {
    ...page,
    inline: isShort && page.dialogs.length === 0 && !page.truncated,
    elements: isShort ? walk.controls.map(describe) : [],
  }
}

/** Everything there is, for comparing and choosing. */
export function collect(command: PageCommand): BrowserPageObservation {
  // The action is overridden before observing, because `observe` decides by it whether to make
  // notes and shorten the attention list.
  const { walk, page, describe } = observe({ ...command, action: 'collect' })
  return { ...page, elements: walk.controls.map(describe) }
}
