import { createStore } from 'zustand/vanilla'
import { shallow } from 'zustand/vanilla/shallow'
import type { TerminalRenderer } from '../drawing/terminal-renderer'
import { lookThrough } from '../frames/look-through'
import { isApplicationMode, type TerminalFrame } from '../frames/terminal-frame'
import type { TerminalView } from '../frames/terminal-view'
import { findMatches, nearestMatch, type TerminalMatch, visibleHighlights } from './terminal-matches'

interface SearchStatus {
  /** The number of the current match, from 1, or 0 without one. */
  current: number
  /** Null when none is known, though the screen shows some. The next step searches again. */
  total: number | null
  isSearching: boolean
}

/** Searches all that a terminal has printed. */
export class TerminalSearch {
  readonly status = createStore<SearchStatus>(() => ({ current: 0, total: 0, isSearching: false }))
  readonly #view: TerminalView
  readonly #renderer: TerminalRenderer
  #query = ''
  #searches = 0
  /** The newest output first, but those of a program's own screen from top to bottom. */
  #matches: readonly TerminalMatch[] = []
  #current: TerminalMatch | undefined
  /** The screen on which the matches hold. With other columns, lines wrap at other places. */
  #searched: { isOfProgram: boolean; columns: number } | undefined
  #frame: TerminalFrame | undefined
  #isOnItsWay = false

  constructor(view: TerminalView, renderer: TerminalRenderer) {
    this.#view = view
    this.#renderer = renderer
  }

  /** Goes to the newest match. A later search ends this one. */
  async search(query: string): Promise<void> {
    const search = ++this.#searches
    const isWanted = () => search === this.#searches
    this.#query = query
    this.#searched = undefined
    this.#take([], undefined)
    this.#tell(query !== '')
    // The terminal may be lost on the way. Whoever shows its machine tells of that.
    const matches = query === '' ? [] : await this.#findAll(query, isWanted).catch(() => [])
    if (!isWanted()) return
    this.#take(matches, matches[0])
    this.#tell(false)
    await this.#showCurrent()
  }

  /** Goes on by so many matches, and from the last one to the first. Without any, new output may have some. */
  async navigate(step: 1 | -1): Promise<void> {
    const { length } = this.#matches
    if (length === 0) {
      if (this.#query !== '' && !this.status.getState().isSearching) await this.search(this.#query)
      return
    }
    const index = this.#matches.indexOf(this.#current!) + step
    this.#take(this.#matches, this.#matches[(index + length) % length])
    this.#tell(false)
    await this.#showCurrent()
  }

  /** Ends a search that is under way, with its pane. */
  close(): void {
    this.#searches++
  }

  /** Takes a frame that is about to be painted. */
  follow(frame: TerminalFrame): void {
    this.#frame = frame
    if (!this.#searched || this.status.getState().isSearching) return
    const { isOfProgram, columns } = this.#searched
    if (isOfProgram !== isApplicationMode(frame.grid) || columns !== frame.grid.columns) {
      void this.search(this.#query)
      return
    }
    if (isOfProgram) {
      const matches = findMatches(frame, this.#query)
      this.#take(matches, nearestMatch(matches, this.#current))
    } else if ((this.#matches.at(-1)?.row ?? frame.discardedRows) < frame.discardedRows) {
      const matches = this.#matches.filter(({ row }) => row >= frame.discardedRows)
      this.#take(matches, matches.includes(this.#current!) ? this.#current : matches.at(-1))
    } else {
      this.#take(this.#matches, this.#current)
    }
    this.#tell(false)
  }

  async #findAll(query: string, isWanted: () => boolean): Promise<readonly TerminalMatch[]> {
    const matches: TerminalMatch[] = []
    for await (const { frame, seenFrom } of lookThrough(this.#view)) {
      if (!isWanted()) return []
      this.#searched ??= { isOfProgram: isApplicationMode(frame.grid), columns: frame.grid.columns }
      matches.push(...findMatches(frame, query).filter(({ row }) => row < seenFrom))
    }
    if (this.#searched?.isOfProgram) return matches
    return matches.sort((one, other) => Number(other.row - one.row) || one.startColumn - other.startColumn)
  }

  #take(matches: readonly TerminalMatch[], current: TerminalMatch | undefined): void {
    this.#matches = matches
    this.#current = current
    this.#renderer.setSearchHighlights(this.#frame ? visibleHighlights(matches, current, this.#frame) : [])
  }

  #tell(isSearching: boolean): void {
    const current = this.#current ? this.#matches.indexOf(this.#current) + 1 : 0
    const { length } = this.#matches
    const isOutdated =
      length === 0 && !isSearching && this.#frame && findMatches(this.#frame, this.#query).length > 0
    const status = { current, total: isOutdated ? null : length, isSearching }
    if (!shallow(status, this.status.getState())) this.status.setState(status)
  }

  /**
   * Shows the current match. One way at a time, which goes on to the match that is current by then: two at once would
   * each move the place from which the other reckons its steps.
   */
  async #showCurrent(): Promise<void> {
    if (this.#isOnItsWay) return
    this.#isOnItsWay = true
    let shown: TerminalMatch | undefined
    do {
      shown = this.#current
      await this.#show(shown)
    } while (shown !== this.#current && !this.status.getState().isSearching)
    this.#isOnItsWay = false
  }

  /** Shows the screenful with the match, or without one the live screen. */
  async #show(match: TerminalMatch | undefined): Promise<void> {
    if (match && !this.#searched?.isOfProgram) {
      const isShown = await this.#view.scrollToRow(match.pageRow).then(
        () => true,
        () => false,
      )
      if (isShown) return
    }
    await this.#view.scrollToLatest()
  }
}
