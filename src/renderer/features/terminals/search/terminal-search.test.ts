/*
 * Runs `TerminalSearch` against a shell in a real terminal: text typed into the pane comes back as
 * frames, which pass through the view and the presenter to `search.follow`. Only the renderer is
 * replaced, by one that keeps the highlights it is given. Output arrives in its own time, so
 * whatever depends on a frame is waited for, while the status can be read as soon as a search or
 * step has ended.
 */
import { expect, test, vi } from 'vitest'
import { subscribeServiceEvent } from '../../../model/events/service-events'
import { openPage } from '../../../testing/open-page'
import type { SearchHighlight } from '../drawing/overlay-spans'
import type { TerminalRenderer } from '../drawing/terminal-renderer'
import { TerminalFramePresenter } from '../frames/terminal-frame-presenter'
import { TerminalView } from '../frames/terminal-view'
import { TerminalSearch } from './terminal-search'

/** A pane on a real terminal, which types and searches but draws nothing. */
async function openTerminal() {
  const page = await openPage()
  const { quilfen } = page
  const tab = await quilfen.createTemporaryTab()
  const paneId = tab.panes[0]!.id
  const { epoch } = (await quilfen.acquireControl(tab.id, true))!
  let highlights: readonly SearchHighlight[] = []
  const renderer = { setSearchHighlights: (shown: typeof highlights) => (highlights = shown) }
  // The callback names `search` before it is declared, which works because no frame arrives until
  // `resubscribe` below.
  const presenter = new TerminalFramePresenter(frame => search.follow(frame), {
    document: { hidden: true } as Document,
    // Timers stand in for animation frames, so frames are presented without a page that paints.
    requestAnimationFrame: draw => Number(setTimeout(draw)),
    cancelAnimationFrame: clearTimeout,
  })
  // An object of its own, so that a test can replace `scrollTerminal` for the view and leave the
  // page's client as it is.
  const requests = {
    ...quilfen,
    subscribeTerminal: quilfen.subscribeTerminal,
    scrollTerminal: quilfen.scrollTerminal,
  }
  const view = new TerminalView(paneId, requests, presenter, () => {})
  const search = new TerminalSearch(view, renderer as unknown as TerminalRenderer)
  subscribeServiceEvent(event => {
    if (event.kind === 'terminalFrame' && event.paneId === paneId) view.receive(event)
  })
  // Comes after the listener is in place, so that no frame is missed.
  await view.resubscribe()

  const rows = () => presenter.newest!.grid.lines.map(({ runs }) => runs.map(({ text }) => text).join(''))
  return {
    search,
    requests,
    rows,
    status: () => search.status.getState(),
    type: (text: string) => quilfen.sendInput(paneId, epoch, new TextEncoder().encode(text)),
    /** The row with the current match, as it is drawn. */
    activeRow: () => rows()[highlights.find(({ active }) => active)?.row ?? -1],
    // The screen as a second client gets it on subscribing. Rows equal to these show that the pane
    // is back at the live screen.
    async freshRows() {
      const { quilfen: other } = await page.anotherComputer()
      const { grid } = (await other.subscribeTerminal(paneId))!
      return grid.lines.map(({ runs }) => runs.map(({ text }) => text).join(''))
    },
  }
}

/**
 * The command itself does not hold the word. All of it runs in the shell, which Control+C would not always stop between two
 * programs.
 */
const PRINT = `seq 1 9000 | sed 's/00$/00 nee''dle/'; while ! read -t 0.01; do echo noise; done\n`

test('the whole scrollback is searched while output keeps coming', async () => {
  const { search, status, rows, activeRow, type, freshRows } = await openTerminal()
  await type(PRINT)
  await vi.waitFor(() => expect(rows()).toContain('noise'), 10_000)
  await search.search('NEEDLE')
  // Of 1 to 9000, 90 numbers end in 00. The newest match is number 1, so 9000 comes first and 100
  // last.
  expect(status()).toEqual({ current: 1, total: 90, isSearching: false })
  await vi.waitFor(() => expect(activeRow()).toBe('9000 needle'))
  // A step back from the first match wraps round to number 90.
  await search.navigate(-1)
  expect(status().current).toBe(90)
  await vi.waitFor(() => expect(activeRow()).toBe('100 needle'))
  await search.navigate(1)
  await vi.waitFor(() => expect(activeRow()).toBe('9000 needle'))
  // As a held key does.
  await Promise.all(Array.from({ length: 12 }, () => search.navigate(1)))
  // Each step changes the current match before it first waits, so none of the 12 is lost though
  // scrolling lags behind: 1 + 12 = 13, and 9000 - 12 * 100 = 7800.
  expect(status().current).toBe(13)
  await vi.waitFor(() => expect(activeRow()).toBe('7800 needle'))

  await search.search('')
  await type('\x03')
  await vi.waitFor(() => expect(rows().join()).toContain('^C'))
  await vi.waitFor(async () => expect(rows()).toEqual(await freshRows()))

  await search.search('printed later')
  expect(status().total).toBe(0)
  await type(`echo printed lat''er\n`)
  await vi.waitFor(() => expect(rows()).toContain('printed later'))
  // The search hears of a frame when it is painted.
  await vi.waitFor(() => expect(status().total).toBeNull())
  // With no matches to step through, `navigate` repeats the search and so finds the new line.
  await search.navigate(1)
  expect(status().total).toBe(1)
})

test('a search that fails ends, and the pane shows its terminal again', async () => {
  const { search, requests, status, rows, type, freshRows } = await openTerminal()
  await type(PRINT)
  await vi.waitFor(() => expect(rows()).toContain('noise'), 10_000)
  const { scrollTerminal } = requests
  let scrolls = 0
  // Eight scrolls succeed and the ninth fails, so the search breaks off on its way through the
  // scrollback.
  requests.scrollTerminal = (...words) =>
    ++scrolls < 9 ? scrollTerminal(...words) : Promise.reject(new Error('lost'))
  // Only this is on the screen for certain.
  await search.search('noise')
  // The failed search leaves no matches, yet `noise` is on the screen, so the total is null and
  // not 0.
  expect(status()).toEqual({ current: 0, total: null, isSearching: false })

  requests.scrollTerminal = scrollTerminal
  // An empty search has to bring the pane back from wherever the failed one left it.
  await search.search('')
  await type('\x03')
  await vi.waitFor(async () => expect(rows()).toEqual(await freshRows()))
})

test('of a program with a screen of its own, only that is searched', async () => {
  const { search, status, type, rows, activeRow } = await openTerminal()
  // The program switches to the alternate screen, writes two rows there, and switches back once
  // `read` gets a line.
  await type(`seq 100; printf '\\e[?1049h\\e[Honly 5\\nand 15\\n'; read; printf '\\e[?1049l'\n`)
  await vi.waitFor(() => expect(rows()).toContain('and 15'))
  await search.search('5')
  // The 5s that `seq` printed are not counted while the program's screen is up. Its matches run
  // from top to bottom, so `only 5` is the first.
  expect(status()).toMatchObject({ current: 1, total: 2 })
  expect(activeRow()).toBe('only 5')
  await type('\n')
  // Nobody searches again here: `follow` sees that the screen has changed and does so itself. The
  // numbers to 100 hold the digit 5 twenty times, ten as units and ten as tens.
  await vi.waitFor(() => expect(status().total).toBeGreaterThan(19))
})
