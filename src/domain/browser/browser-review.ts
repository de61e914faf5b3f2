import { isPlainRecord } from '../plain-record'
import type { BrowserBounds } from './browser-view'

/** What the user has to say about a page. All who see the tab share it, as text in the tab's record. */
export interface BrowserReviewDocument {
  drafts: readonly BrowserReviewDraft[]
  /** The comment that is being written. */
  comment: string
  /** The note for the whole review. */
  finalMessage: string
  /** The page as it stands still, as the address of a PNG. */
  reviewImage: string | null
  /** The component that the comment's heading names. */
  target: BrowserReviewTarget | null
  /** The area that is being commented. */
  capture: BrowserReviewCapture | null
  selectedTargets: readonly BrowserReviewTarget[]
  mode: 'browse' | 'review'
  selectionMode: ReviewSelectionMode
  /** The draft whose comment is being changed. */
  editingDraftId: string | null
}

export type ReviewSelectionMode = 'components' | 'capture'

export interface BrowserReviewDraft {
  id: string
  comment: string
  /** As the tab's machine knows it. */
  url: string
  device: 'desktop' | 'mobile'
  /** The pane's viewport when the comment was saved. */
  viewport: { width: number; height: number }
  targets: readonly BrowserReviewTarget[]
  capture?: BrowserReviewCapture
}

/** An element of the page. */
export interface BrowserReviewTarget {
  selector: string
  tag: string
  role: string
  text: string
  /** In pixels of the window's page, from the corner of the pane's viewport. */
  bounds: BrowserBounds
}

export interface BrowserReviewCapture {
  /** Of a PNG. */
  dataURL: string
  /** In pixels of the picture. */
  width: number
  height: number
}

/** What a rectangle in the page has met. */
export interface InspectedRegion {
  target: BrowserReviewTarget
  targets: BrowserReviewTarget[]
  highlights: BrowserBounds[]
}

export const EMPTY_REVIEW: BrowserReviewDocument = {
  drafts: [],
  comment: '',
  finalMessage: '',
  reviewImage: null,
  target: null,
  capture: null,
  selectedTargets: [],
  mode: 'browse',
  selectionMode: 'components',
  editingDraftId: null,
}

/** What the composer works on. */
export const EMPTY_COMPOSER: Partial<BrowserReviewDocument> = {
  comment: '',
  editingDraftId: null,
  target: null,
  capture: null,
  selectedTargets: [],
}

/** A connection takes 16 MiB at once, and the rest of the tab's record has to fit, too. */
export const LARGEST_REVIEW_TEXT = 12 * 1024 * 1024

/** A text that nobody can read must not take the tab's reviews away for ever. */
export function readBrowserReview(text: string): BrowserReviewDocument {
  try {
    return parseBrowserReviewState(text)
  } catch {
    return EMPTY_REVIEW
  }
}

/** Brings back what a review has lost, without a loss of what stands there by now. */
export function withReturned(
  review: BrowserReviewDocument,
  returned: Partial<BrowserReviewDocument>,
): BrowserReviewDocument {
  const { drafts = [], comment = '', finalMessage = '' } = returned
  const { target = null, capture = null, selectedTargets = [], editingDraftId = null } = returned
  return {
    ...review,
    ...(comment !== '' && { target, capture, selectedTargets, editingDraftId }),
    drafts: [...drafts, ...review.drafts.filter(({ id }) => !drafts.some(draft => draft.id === id))],
    comment: joinedTexts(comment, review.comment),
    finalMessage: joinedTexts(finalMessage, review.finalMessage),
  }
}

/** One may be an earlier state of the other. */
function joinedTexts(one: string, other: string): string {
  if (one.includes(other)) return one
  return other.includes(one) ? other : `${one}\n${other}`
}

/** Whether the user has written something there. */
export function hasComments({ drafts, comment, finalMessage }: BrowserReviewDocument): boolean {
  return drafts.length > 0 || comment !== '' || finalMessage !== ''
}

export function parseBrowserReviewState(json: string): BrowserReviewDocument {
  const value: unknown = JSON.parse(json)
  if (!isPlainRecord(value)) throw new Error('Invalid browser review document.')
  const fields = Object.entries(EMPTY_REVIEW).map(([field, empty]) => {
    const given = value[field] ?? empty
    const fits =
      empty === null || (typeof given === typeof empty && Array.isArray(given) === Array.isArray(empty))
    return [field, fits ? given : empty]
  })
  return Object.fromEntries(fields) as unknown as BrowserReviewDocument
}

/** Without the picture of the page, which can be taken again, where the whole would be too large to save. */
export function browserReviewText(document: BrowserReviewDocument): string {
  const text = JSON.stringify(document)
  return text.length > LARGEST_REVIEW_TEXT ? JSON.stringify({ ...document, reviewImage: null }) : text
}

/** Selects what has been met. Met once more, it is let go. With `isAdded`, each goes or comes on its own. */
export function selectTargets(
  selected: readonly BrowserReviewTarget[],
  met: readonly BrowserReviewTarget[],
  isAdded: boolean,
): BrowserReviewTarget[] {
  const isIn = (list: readonly BrowserReviewTarget[]) => (target: BrowserReviewTarget) =>
    list.some(({ selector }) => selector === target.selector)
  if (isAdded) {
    return [
      ...selected.filter(target => !isIn(met)(target)),
      ...met.filter(target => !isIn(selected)(target)),
    ]
  }
  const isSame = met.length === selected.length && met.every(isIn(selected))
  return isSame ? [] : [...met]
}

/** Puts a draft in the place of the one with its id, or at the end. */
export function withDraft(
  drafts: readonly BrowserReviewDraft[],
  draft: BrowserReviewDraft,
): BrowserReviewDraft[] {
  const isKnown = drafts.some(({ id }) => id === draft.id)
  return isKnown ? drafts.map(other => (other.id === draft.id ? draft : other)) : [...drafts, draft]
}
