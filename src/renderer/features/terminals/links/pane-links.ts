/*
 * Keeps the links of a pane in step with its frames, the pointer and the modifier keys. A frame
 * replaces the list of links and sends their likeliest ranges to the renderer; pointer and key
 * events then settle which link is hovered or pressed. Hovering over a path also asks the
 * resolver, whose answer draws ranges and hover anew. Presses have to be handed in through
 * `press`, as only moves and releases are listened for here. A release on the same link resolves
 * it once more and opens it.
 */
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { openTerminalLink } from '../../../model/machines/open-machine-link'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'
import { openTerminalPath } from '../../documents/open-terminal-path'
import type { CellPoint } from '../cell-point'
import type { TerminalFrame } from '../frames/terminal-frame'
import type { TerminalScreen } from '../surface/terminal-screen'
import { findGridLinks } from './grid-links'
import { linkOfSelection } from './selection-link'
import { containsCell, isSameLink, type TerminalLink } from './terminal-link'
import { type LinkTarget, TerminalPathResolver } from './terminal-path-resolver'

interface FoundLink {
  link: TerminalLink
  target: LinkTarget
}

/** The links of one pane: underlined, marked under the pointer, and opened by a click with Command or Control held. */
export class PaneLinks {
  readonly #paneId: string
  readonly #viewport: HTMLElement
  readonly #screen: TerminalScreen
  readonly #resolver = new TerminalPathResolver((...question) => quilfen.resolveTerminalPath(...question))
  readonly #listening = new AbortController()
  #links: readonly TerminalLink[] = []
  /** Where the pointer is over the pane, unless it drags something. */
  #pointer: PointerEvent | undefined
  #hasModifier = false
  #press: { pointerId: number; link: TerminalLink } | undefined
  /** The link under the pointer for which the machine was asked last. */
  #askedLink: TerminalLink | undefined
  /**
   * The hover drawn last, as JSON, so that the renderer is not called for every move. The empty
   * string equals no JSON, so the first hover is drawn in any case.
   */
  #shownHover = ''

  constructor(paneId: string, viewport: HTMLElement, screen: TerminalScreen) {
    this.#paneId = paneId
    this.#viewport = viewport
    this.#screen = screen
    const { signal } = this.#listening
    viewport.addEventListener('pointermove', event => this.#move(event), { signal })
    viewport.addEventListener('pointerup', event => this.#release(event), { signal })
    viewport.addEventListener('pointerleave', () => this.#leave(), { signal })
    viewport.addEventListener('pointercancel', () => this.#leave(), { signal })
    // Listens on the window while capturing, so a modifier is noticed wherever the focus is and
    // before handlers further down can stop the event.
    const followKey = (event: KeyboardEvent) => this.#followModifier(event)
    addEventListener('keydown', followKey, { signal, capture: true })
    addEventListener('keyup', followKey, { signal, capture: true })
    addEventListener('blur', () => this.#leaveWindow(), { signal })
  }

  close(): void {
    // Removes the listeners, and also tells requests still under way to show and open nothing.
    this.#listening.abort()
  }

  /** Takes a frame that is about to be painted. */
  follow({ grid }: TerminalFrame): void {
    this.#links = findGridLinks(grid)
    this.#showLinks()
  }

  /** Files have changed on the machine. */
  forgetFiles(): void {
    this.#resolver.clear()
  }

  /** Whether a press of the pointer is one on a link, and so none of anybody else. */
  press(event: PointerEvent): boolean {
    // Has to be set before the link is looked up, since a selection counts as a link only while a
    // modifier is held.
    this.#hasModifier = event.metaKey || event.ctrlKey
    const found = this.#hasModifier && event.button === 0 ? this.#linkAt(event) : undefined
    if (found) {
      this.#press = { pointerId: event.pointerId, link: found.link }
      // Brings the release to the viewport even if the pointer has left it by then.
      this.#viewport.setPointerCapture(event.pointerId)
    }
    // A press beside any link may begin a drag, so the hover goes until a move comes without
    // buttons.
    this.#pointer = found && event
    this.#showHover()
    return found !== undefined
  }

  #move(event: PointerEvent): void {
    this.#hasModifier = event.metaKey || event.ctrlKey
    this.#pointer = event.buttons === 0 || this.#press ? event : undefined
    this.#showHover()
  }

  #release(event: PointerEvent): void {
    const press = this.#press
    // Cleared before the move is handled, or the hover would still be drawn as pressed. The move
    // in turn updates the modifier, on which the lookup below depends.
    this.#press = undefined
    this.#move(event)
    if (press?.pointerId !== event.pointerId) return
    if (isSameLink(press.link, this.#linkAt(event)?.link)) {
      void this.#open(press.link, this.#screen.placeOf(event).cell)
    }
  }

  #leave(): void {
    if (this.#press) return
    this.#pointer = undefined
    this.#showHover()
  }

  #leaveWindow(): void {
    // The keyup may go to another window, so the modifier would otherwise seem held on return.
    this.#press = undefined
    this.#hasModifier = false
    this.#showHover()
  }

  #followModifier({ metaKey, ctrlKey }: KeyboardEvent): void {
    if (this.#hasModifier === (metaKey || ctrlKey)) return
    this.#hasModifier = metaKey || ctrlKey
    this.#showHover()
  }

  #showLinks(): void {
    const folder = this.#folder
    this.#screen.renderer.setLinkRanges(this.#links.map(link => this.#resolver.preview(link, folder).range))
    this.#showHover()
  }

  #showHover(): void {
    const isProgramsPointer = this.#screen.tracksMouse && !this.#hasModifier
    const found = this.#pointer && !isProgramsPointer ? this.#linkAt(this.#pointer) : undefined
    const isPressed = found !== undefined && isSameLink(found.link, this.#press?.link)
    // Holds the target and not just the link: an answer from the machine can change the range
    // while the link stays the same.
    const hover = JSON.stringify([found?.target, isPressed])
    if (hover === this.#shownHover) return
    this.#shownHover = hover
    this.#screen.renderer.setLinkInteraction(found && { range: found.target.range, pressed: isPressed })
    this.#viewport.classList.toggle('is-link-hovered', found !== undefined)
    this.#viewport.classList.toggle('is-link-pressed', isPressed)
    this.#viewport.title = found ? `${found.target.value}\nCommand/Ctrl-click to open` : ''
  }

  /** A selection is a link, too, as long as Command or Control is held. */
  #linkAt(event: PointerEvent): FoundLink | undefined {
    const { cell } = this.#screen.placeOf(event)
    const selected = this.#hasModifier ? this.#selectionLink : undefined
    if (selected && containsCell(selected.candidates[0]!.range, cell)) {
      return { link: selected, target: this.#resolver.preview(selected, this.#folder) }
    }
    for (const link of this.#links) {
      // A path can have several readings of different length, so any of them lets the link be
      // asked about. Whether the pointer is really on it is decided by the reading that counts
      // now; if not, the search goes on.
      if (!link.candidates.some(({ range }) => containsCell(range, cell))) continue
      this.#ask(link)
      const target = this.#resolver.preview(link, this.#folder)
      if (containsCell(target.range, cell)) return { link, target }
    }
    return undefined
  }

  get #selectionLink(): TerminalLink | undefined {
    return linkOfSelection(this.#screen.selection, this.#screen.selectedText)
  }

  get #folder(): string {
    return findPaneInSnapshot(shell.getState().snapshot, this.#paneId)?.pane.cwd ?? ''
  }

  /** Only the machine knows where a path ends. It is asked for those that the pointer rests on. */
  #ask(link: TerminalLink): void {
    // Each answer shows the links again, which looks up the pointer and comes back here. Without
    // the comparison, a resting pointer would ask again after every answer.
    if (link.kind === 'url' || link === this.#askedLink) return
    this.#askedLink = link
    this.#resolver.resolve(link, this.#folder).then(
      () => {
        if (!this.#listening.signal.aborted) this.#showLinks()
      },
      // Until it is clicked, the likeliest reading does.
      () => {},
    )
  }

  async #open(link: TerminalLink, cell: CellPoint): Promise<void> {
    const { signal } = this.#listening
    const folder = this.#folder
    try {
      const { kind, value, range, isMissing, location } = await this.#resolver.resolve(link, folder)
      // The pane may have changed while the machine was answering. The link is opened only if it
      // is still there, the folder is the same, and the clicked cell lies in the range that was
      // resolved.
      const isThere = [this.#selectionLink, ...this.#links].some(other => other && isSameLink(link, other))
      if (signal.aborted || folder !== this.#folder || !isThere || !containsCell(range, cell)) return
      if (isMissing) showToast({ tone: 'warning', title: t('shell.terminal.missingPath'), detail: value })
      else if (kind === 'url') await openTerminalLink(value, this.#paneId)
      else await openTerminalPath(value, location)
    } catch (error) {
      // An error that arrives after the pane was closed is dropped.
      if (!signal.aborted) showErrorToast(t('shell.terminal.openLinkFailed'), error)
    }
  }
}
