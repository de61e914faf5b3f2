import { createStore } from 'zustand/vanilla'
import {
  type BrowserReviewDocument,
  type BrowserReviewDraft,
  browserReviewText,
  EMPTY_COMPOSER,
  EMPTY_REVIEW,
  LARGEST_REVIEW_TEXT,
  type ReviewSelectionMode,
  readBrowserReview,
  selectTargets,
  withDraft,
} from '../../../../domain/browser/browser-review'
import { browserReviewPrompt } from '../../../../domain/browser/browser-review-prompt'
import { connectedAgentPane } from '../../../../domain/browser/browser-tab'
import type { BrowserBounds } from '../../../../domain/browser/browser-view'
import { t } from '../../../../locales/i18n'
import { queuePromptForAgent } from '../../prompts/prompt-queue'
import type { TabPage } from '../pane/tab-page'
import { browserTab, browserTabs, changeBrowserTab } from '../tabs/browser-tabs'
import { cropCapture } from './crop-capture'
import { hasTurned, NO_TURNS, withTurn } from './wheel-turns'

interface ReviewStatus {
  document: BrowserReviewDocument
  /** The rectangle that the pointer draws, in pixels of the window from the corner of the viewport. */
  selection: Selection | null
  /** Around what is selected, as the page stands now. */
  highlights: readonly BrowserBounds[]
  /** What was selected last lies in the lower half, so that the comment is written in the upper one. */
  isSelectionLow: boolean
  /** Where the user has moved the comment to, in pixels of styles. */
  composerPlace: Point | null
  isNoticeShown: boolean
  isSendDialogOpen: boolean
}

interface Selection {
  start: Point
  end: Point
  /** What it meets joins what is selected. */
  isAdded: boolean
}

export interface Point {
  x: number
  y: number
}

const NOTHING_SELECTED = { selection: null, highlights: [] }

const NOTICE_MS = 2200
const SAVE_PAUSE_MS = 500
/** A click means what lies around it. */
const MIN_REVIEW_REGION = 8

/** What the user says about a browser tab's page, on a still picture of it. */
export class BrowserReview {
  readonly status = createStore<ReviewStatus>(() => ({
    ...NOTHING_SELECTED,
    document: EMPTY_REVIEW,
    isSelectionLow: false,
    composerPlace: null,
    isNoticeShown: false,
    isSendDialogOpen: false,
  }))
  readonly #id: string
  readonly #serviceId = browserTabs.getState().serviceId
  readonly #page: TabPage
  #viewport: HTMLElement | undefined
  /** The document's text as it was last received or saved. */
  #knownText = ''
  /** This window conducts the review, and not another one that shows the tab. */
  #isOwn = false
  /** What changes with every key and every turn of the wheel, until the next pause. */
  #unsaved: Partial<BrowserReviewDocument> = {}
  #saveTimer: ReturnType<typeof setTimeout> | undefined
  #noticeTimer: ReturnType<typeof setTimeout> | undefined
  /** Each of them rises when answers that are still on their way have become useless. */
  #captures = 0
  #selections = 0
  #turns = NO_TURNS
  #isTurning = false

  constructor(id: string, page: TabPage) {
    this.#id = id
    this.#page = page
  }

  /** Takes over what the tab's record says. */
  receive(text: string): void {
    if (text === '' || text === this.#knownText) return
    this.#knownText = text
    this.#isOwn = false
    // What is being written stays. The page now stands as in the other window.
    delete this.#unsaved.reviewImage
    this.#change({ document: { ...readBrowserReview(text), ...this.#unsaved } })
  }

  /** Lives in this element, and follows the wheel over it, until the returned function is called. */
  standIn(viewport: HTMLElement): () => void {
    this.#viewport = viewport
    // Listeners of React cannot keep the window from using the wheel itself.
    const follow = (event: WheelEvent) => this.#followWheel(event)
    viewport.addEventListener('wheel', follow, { passive: false })
    let area = this.#area()
    const sizes = new ResizeObserver(() => {
      // Behind another view it has none, and comes back as it was.
      if (this.#box().width === 0 || this.#area() === area) return
      area = this.#area()
      if (this.#document.mode !== 'review') return
      this.#captures++
      void this.#renewPicture()
    })
    sizes.observe(viewport)
    const save = () => this.save()
    // Before the journal is written.
    addEventListener('beforeunload', save, true)
    return () => {
      sizes.disconnect()
      viewport.removeEventListener('wheel', follow)
      removeEventListener('beforeunload', save, true)
      this.save()
    }
  }

  async toggle(): Promise<void> {
    if (this.#document.mode === 'review') this.#leave()
    else await this.#enter()
  }

  /** The agent has gone, and nobody would hear the comments. They stay. */
  suspend(): void {
    this.#forgetAnswers()
    this.#change({ isSendDialogOpen: false, isNoticeShown: false })
    if (this.#document.mode !== 'review') return
    // All windows that show the tab do the same, and only what is written in one of them has to be kept.
    if (this.#isOwn) this.#edit({ mode: 'browse' })
    else this.#change({ document: { ...this.#document, mode: 'browse' } })
  }

  /** A page that loads looks different afterwards. */
  followLoading(isLoading: boolean): void {
    if (this.#document.mode !== 'review' || !this.#isOwn) return
    if (!isLoading) {
      void this.#renewPicture()
      return
    }
    this.#captures++
    this.#turns = NO_TURNS
  }

  /** The picture may be another window's, whose page stands elsewhere. What the user points at here is here. */
  takeOver(): void {
    if (this.#isOwn) return
    this.#isOwn = true
    void this.#renewPicture()
  }

  chooseSelectionMode(selectionMode: ReviewSelectionMode): void {
    if (selectionMode === this.#document.selectionMode) return
    this.#selections++
    this.#page.dismissMessage()
    this.#change(NOTHING_SELECTED)
    this.#edit({ selectionMode, selectedTargets: [], target: null, capture: null })
  }

  beginSelection(pointer: Point, isAdded: boolean): void {
    this.#selections++
    const start = this.#placeOf(pointer)
    this.#change({ selection: { start, end: start, isAdded }, isNoticeShown: false })
  }

  moveSelection(pointer: Point): void {
    const { selection } = this.status.getState()
    if (selection) this.#change({ selection: { ...selection, end: this.#placeOf(pointer) } })
  }

  async endSelection(): Promise<void> {
    const { selection } = this.status.getState()
    if (!selection) return
    const isWanted = since(() => this.#selections)
    this.#change({ isSelectionLow: selection.start.y + selection.end.y > this.#box().height })
    try {
      this.#page.dismissMessage()
      if (this.#document.selectionMode === 'capture') await this.#captureArea(selection, isWanted)
      else await this.#selectComponents(selection, isWanted)
    } catch (failure) {
      if (isWanted()) this.#page.tellFailure(failure, t('browser.review.errors.select'))
    }
    if (isWanted()) this.#change({ selection: null })
  }

  dropSelection(): void {
    this.#selections++
    this.#change({ selection: null })
  }

  /** Kept with the review after a pause, or when the field is left. */
  type(typed: Partial<Pick<BrowserReviewDocument, 'comment' | 'finalMessage'>>): void {
    this.#editSoon(typed)
  }

  /** Does not wait for the pause. */
  save(): void {
    if (Object.keys(this.#unsaved).length > 0) this.#edit({})
  }

  placeComposer(composerPlace: Point): void {
    this.#change({ composerPlace })
  }

  cancelComment(): void {
    this.#change(NOTHING_SELECTED)
    this.#edit(EMPTY_COMPOSER)
  }

  saveComment(): void {
    const { comment, capture, selectedTargets, editingDraftId, drafts } = this.#document
    if (comment.trim() === '' || (!capture && selectedTargets.length === 0)) return
    const { width, height } = this.#box()
    const draft: BrowserReviewDraft = {
      id: editingDraftId ?? crypto.randomUUID(),
      comment: comment.trim(),
      url: this.#pageURL,
      device: 'desktop',
      viewport: { width: Math.round(width), height: Math.round(height) },
      targets: selectedTargets,
      ...(capture && { capture }),
    }
    this.#change(NOTHING_SELECTED)
    this.#edit({ ...EMPTY_COMPOSER, drafts: withDraft(drafts, draft) })
  }

  editDraft({ id, comment, capture, targets }: BrowserReviewDraft): void {
    if (id === this.#document.editingDraftId) return
    this.#selections++
    this.saveComment()
    this.#change({ selection: null, highlights: targets.map(({ bounds }) => bounds) })
    this.#edit({
      editingDraftId: id,
      capture: capture ?? null,
      selectionMode: capture ? 'capture' : 'components',
      target: targets[0] ?? null,
      selectedTargets: targets,
      comment,
    })
  }

  deleteDraft(id: string): void {
    this.#edit({ drafts: this.#document.drafts.filter(draft => draft.id !== id) })
  }

  openSendDialog(): void {
    this.#change({ isSendDialogOpen: true })
  }

  closeSendDialog(): void {
    this.save()
    this.#change({ isSendDialogOpen: false })
  }

  /** Gives all comments to the agent as one prompt. It goes out as soon as the agent is free. */
  send(): void {
    const tab = browserTab(this.#id)
    const paneId = tab && connectedAgentPane(tab)
    const { drafts, finalMessage } = this.#document
    if (!paneId || drafts.length === 0) return
    const prompt = browserReviewPrompt(this.#pageURL, drafts, finalMessage)
    const captures = drafts.flatMap(({ capture }) => (capture ? [capture.dataURL] : []))
    try {
      queuePromptForAgent(paneId, prompt, captures, {
        pageReview: { browserId: this.#id, drafts, finalMessage },
      })
    } catch (failure) {
      this.#page.tellFailure(failure, t('browser.review.errors.send'))
      return
    }
    this.#change({ isSendDialogOpen: false })
    this.#edit({ drafts: [], finalMessage: '' })
  }

  async #enter(): Promise<void> {
    this.#page.dismissMessage()
    this.#captures++
    const isWanted = since(() => this.#captures)
    try {
      // They would stand in the picture's place.
      if (this.#page.status.getState().areToolsOpen) await this.#page.toggleTools()
      let area: string
      let reviewImage: string
      do {
        area = this.#area()
        reviewImage = await this.#takePicture()
        // A message that goes leaves more room to the page.
      } while (isWanted() && area !== this.#area())
      if (!isWanted()) return
      this.#edit({ reviewImage, mode: 'review' })
      this.#change({ isNoticeShown: true })
      clearTimeout(this.#noticeTimer)
      this.#noticeTimer = setTimeout(() => this.#change({ isNoticeShown: false }), NOTICE_MS)
    } catch (failure) {
      if (isWanted()) this.#page.tellFailure(failure, t('browser.review.errors.capture'))
    }
  }

  #leave(): void {
    this.#page.dismissMessage()
    this.saveComment()
    this.#forgetAnswers()
    this.#change({ ...NOTHING_SELECTED, composerPlace: null, isNoticeShown: false })
    // What is about nothing yet could not be saved.
    const { comment } = this.#document
    this.#edit({ ...EMPTY_COMPOSER, comment, mode: 'browse', reviewImage: null })
  }

  #forgetAnswers(): void {
    this.#captures++
    this.#selections++
    this.#turns = NO_TURNS
  }

  async #captureArea(selection: Selection, isWanted: () => boolean): Promise<void> {
    const { reviewImage } = this.#document
    if (!reviewImage) return
    const capture = await cropCapture(reviewImage, boxOf(selection), this.#box())
    if (!isWanted()) return
    const change: Partial<BrowserReviewDocument> = { target: null, selectedTargets: [], capture }
    if (JSON.stringify({ ...this.#document, ...change }).length > LARGEST_REVIEW_TEXT) {
      throw new Error(
        'The review has no room for this capture (maximum 12 MiB). Send it first, or select a smaller area.',
      )
    }
    this.#change({ highlights: [] })
    this.#edit(change)
  }

  async #selectComponents(selection: Selection, isWanted: () => boolean): Promise<void> {
    const { x, y, width, height } = boxOf(selection)
    const [wide, high] = [Math.max(MIN_REVIEW_REGION, width), Math.max(MIN_REVIEW_REGION, height)]
    const region = { x: x + (width - wide) / 2, y: y + (height - high) / 2, width: wide, height: high }
    const met = await quilfen.inspectBrowserViewRegion(this.#id, region)
    if (!isWanted()) return
    const selectedTargets = selectTargets(
      this.#document.selectedTargets,
      met?.targets ?? [],
      selection.isAdded,
    )
    this.#change({ highlights: selectedTargets.map(({ bounds }) => bounds) })
    this.#edit({ capture: null, selectedTargets, target: selectedTargets[0] ?? null })
  }

  #followWheel(event: WheelEvent): void {
    const isOverPage = !(event.target as Element).closest('.browser-review-composer, .browser-review-drafts')
    if (this.#document.mode !== 'review' || this.#page.status.getState().isLoading || !isOverPage) return
    event.preventDefault()
    this.#turns = withTurn(this.#turns, event, this.#box())
    this.#selections++
    this.#change(NOTHING_SELECTED)
    void this.#turnPage()
  }

  /** One step after another. What the wheel turns during a step is the next one. */
  async #turnPage(): Promise<void> {
    if (this.#isTurning) return
    this.#isTurning = true
    const isWanted = since(() => this.#captures)
    try {
      while (hasTurned(this.#turns) && isWanted()) await this.#turnOnce(isWanted)
    } catch (failure) {
      this.#turns = NO_TURNS
      this.#page.tellFailure(failure, t('browser.review.errors.update'))
      // The page may have moved all the same.
      void this.#renewPicture()
    }
    this.#isTurning = false
    if (hasTurned(this.#turns)) void this.#turnPage()
  }

  async #turnOnce(isWanted: () => boolean): Promise<void> {
    const { x, y, deltaX, deltaY, zoomDeltaY } = this.#turns
    const isSelectionSame = since(() => this.#selections)
    this.#turns = NO_TURNS
    let reviewImage = ''
    if (zoomDeltaY !== 0) reviewImage = await quilfen.zoomBrowserView(this.#id, { x, y, deltaY: zoomDeltaY })
    if (deltaX !== 0 || deltaY !== 0) {
      reviewImage = await quilfen.scrollBrowserView(this.#id, { x, y, deltaX, deltaY })
    }
    if (reviewImage === '' || !isWanted()) return
    this.#editSoon({ reviewImage })
    if (isSelectionSame()) await this.#findComponents(() => isWanted() && isSelectionSame())
  }

  /** Puts the frames around the selected components where these are now. */
  async #findComponents(isWanted: () => boolean): Promise<void> {
    const { selectedTargets } = this.#document
    if (selectedTargets.length === 0) return
    const selectors = selectedTargets.map(({ selector }) => selector)
    const found = new Map(
      (await quilfen.resolveBrowserViewTargets(this.#id, selectors)).map(({ selector, bounds }) => [
        selector,
        bounds,
      ]),
    )
    if (!isWanted() || this.#document.selectedTargets !== selectedTargets) return
    const moved = selectedTargets.map(target => ({
      ...target,
      bounds: found.get(target.selector) ?? target.bounds,
    }))
    this.#change({ highlights: [...found.values()] })
    this.#edit({ selectedTargets: moved, target: moved[0]! })
  }

  async #renewPicture(): Promise<void> {
    if (this.#document.mode !== 'review' || !this.#isOwn) return
    const isWanted = since(() => this.#captures)
    try {
      const reviewImage = await this.#takePicture()
      if (!isWanted()) return
      this.#edit({ reviewImage })
      await this.#findComponents(isWanted)
    } catch (failure) {
      if (isWanted()) this.#page.tellFailure(failure, t('browser.review.errors.refresh'))
    }
  }

  /** The page stays in sight until its picture is drawn below it. */
  #takePicture(): Promise<string> {
    return quilfen.captureBrowserView(this.#id, { keepVisible: true })
  }

  #area(): string {
    const { width, height } = this.#box()
    return `${width} ${height}`
  }

  get #document(): BrowserReviewDocument {
    return this.status.getState().document
  }

  get #pageURL(): string {
    return this.#page.status.getState().url
  }

  #box(): DOMRect {
    return this.#viewport!.getBoundingClientRect()
  }

  #placeOf({ x, y }: Point): Point {
    const box = this.#box()
    return { x: x - box.x, y: y - box.y }
  }

  #change(change: Partial<ReviewStatus>): void {
    this.status.setState(change)
  }

  /** Changes the document here at once, and for the others after a pause. Its pictures make it long. */
  #editSoon(change: Partial<BrowserReviewDocument>): void {
    this.#unsaved = { ...this.#unsaved, ...change }
    this.#change({ document: { ...this.#document, ...change } })
    clearTimeout(this.#saveTimer)
    this.#saveTimer = setTimeout(() => this.save(), SAVE_PAUSE_MS)
  }

  /** Changes the document for all who see the tab. */
  #edit(change: Partial<BrowserReviewDocument>): void {
    clearTimeout(this.#saveTimer)
    this.#unsaved = {}
    const document = { ...this.#document, ...change }
    this.#change({ document })
    const text = browserReviewText(document)
    if (text === this.#knownText) return
    this.#knownText = text
    this.#isOwn = true
    changeBrowserTab(this.#id, { reviewStateJson: text }, this.#serviceId)
  }
}

const reviews = new WeakMap<TabPage, BrowserReview>()

export function browserReview(id: string, page: TabPage): BrowserReview {
  const review = reviews.get(page) ?? new BrowserReview(id, page)
  reviews.set(page, review)
  return review
}

/** Whether there is a field for a comment, or for what goes with all of them. */
export function isFieldOpen({ document, isSendDialogOpen }: ReviewStatus): boolean {
  const { mode, target, capture } = document
  return mode === 'review' && (target !== null || capture !== null || isSendDialogOpen)
}

export function boxOf({ start, end }: Pick<Selection, 'start' | 'end'>): BrowserBounds {
  return {
    x: Math.min(start.x, end.x),
    y: Math.min(start.y, end.y),
    width: Math.abs(end.x - start.x),
    height: Math.abs(end.y - start.y),
  }
}

/** Whether a counter still stands where it stood at the call. */
function since(count: () => number): () => boolean {
  const start = count()
  return () => count() === start
}
