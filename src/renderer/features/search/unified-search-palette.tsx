/*
 * Draws one text field above a grouped list of results and turns keys and presses into a choice
 * among them. The query goes through useSearchResults, whose ranked answer is drawn by section and
 * also flattened into one list; the selection is an index into that flat list. Choosing an entry
 * closes the palette and then hands the entry's action to the caller. When Enter comes while files
 * are still being searched and the selection could yet change, the field becomes read-only,
 * further typing is held, and the palette chooses by itself once the answer is in.
 */
import { Search } from 'lucide-react'
import {
  type KeyboardEvent,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import type { LaunchAgent } from '../../../domain/agents/launch-agents'
import { flattenSearch, parseSearchQuery, SEARCH_PREFIXES } from '../../../domain/search/unified-search'
import { LOOKS_UP_AFTER_MS } from '../../../domain/typing-pause'
import { ModalLayer } from '../../kit/dialogs/modal-layer'
import { useTranslator } from '../../kit/localization/use-translator'
import { dropTypedOn, holdTyping } from '../../model/selection/hold-typing'
import { giveKeyboardToFront } from '../../model/selection/leaf-keyboard'
import { typingPaused } from '../../model/selection/typing-pause'
import { useShell } from '../../model/state/shell-store'
import { AgentChooser, useAgentMenu } from './agent-menu'
import type { SearchAction, SearchEntry } from './search-entry'
import { SEARCH_HINT_KEYS, SearchResultRow } from './search-result-row'
import { useQuickAsk } from './use-quick-ask'
import { type ListCommands, useSearchResults } from './use-search-results'
import './unified-search-palette.css'

interface UnifiedSearchPaletteProps {
  initialQuery: string
  listCommands: ListCommands
  /** Called when the palette has closed. */
  onAction: (action: SearchAction) => void
  onClose: () => void
}

/** One field that finds everything. The keyboard stays in it. */
export function UnifiedSearchPalette({
  initialQuery,
  listCommands,
  onAction,
  onClose,
}: UnifiedSearchPaletteProps) {
  const { t } = useTranslator()
  const id = useId()
  const field = useRef<HTMLInputElement>(null)
  const list = useRef<HTMLDivElement>(null)
  const [query, setQuery] = useState(initialQuery)
  /** A place in the list: whatever is found later may push another result there. */
  const [wantedIndex, setWantedIndex] = useState(0)
  /** Enter was pressed before the files were found. They come before the web, to which a name like "main.rs" leads, too. */
  const [isAwaitingFiles, setAwaitingFiles] = useState(false)
  // Tells the clean-up of the waiting effect why it runs: after a choice the held typing belongs
  // to what opens, otherwise it is dropped. It is a ref because the clean-up has to see the value
  // at once, without a render in between.
  const hasChosen = useRef(false)
  // Lasts as long as the palette. Null leaves the choice to the agent in the preferences, and so
  // does an agent that is no longer offered.
  const [chosenAgent, setChosenAgent] = useState<LaunchAgent | null>(null)
  const { offered, agent, notice } = useQuickAsk(chosenAgent)
  const agentMenu = useAgentMenu(offered ?? [], agent, setChosenAgent)
  const { results, isSearchingFiles } = useSearchResults(query, listCommands, agent, notice)
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')

  // The order here must be that of flattenSearch, because the selection counts rows across the
  // sections.
  const sections = [
    ...(results.top ? [{ title: t('shell.search.topHit'), items: [results.top] }] : []),
    ...results.groups.map(({ kind, items }) => ({ title: t(`shell.search.groups.${kind}`), items })),
  ]
  const entries = flattenSearch(results)
  // With a wanted place of 7 and 3 entries this gives 2. With no entries it gives 0, and nothing
  // is selected. The wanted place itself stays 7, so the selection moves on when the list grows.
  const selectedIndex = Math.max(0, Math.min(wantedIndex, entries.length - 1))
  const selected = entries[selectedIndex]
  // No file is called like an address with a path.
  const mayGiveWay = selected?.kind === 'web' && !results.top?.title.includes('/')
  const rowId = (entry: SearchEntry) => `${id}-${entry.id}`

  // Whoever looks for something else types over it.
  useLayoutEffect(() => field.current!.select(), [])
  // Runs after the rows are in the document, where the nth option has to be the nth entry. A row
  // that is already in view does not move.
  useLayoutEffect(() => {
    const rows = list.current!.querySelectorAll('[role=option]')
    if (entries.length > 0) rows[selectedIndex]!.scrollIntoView({ block: 'nearest' })
  }, [selectedIndex, entries.length])

  // Back to the first place, since an index into the old list means nothing in the new one.
  const changeQuery = (typed: string) => {
    setQuery(typed)
    setWantedIndex(0)
  }
  const choose = ({ action }: SearchEntry) => {
    // Nobody knows yet whether there is an agent to ask.
    if (action.type === 'ask' && offered === null) return
    // Must be set before onClose: closing can run the clean-up below, which would otherwise drop
    // what was typed for the thing that opens.
    hasChosen.current = true
    onClose()
    onAction(action)
  }
  // Calls the latest onClose without being a dependency, so a new callback from the parent does
  // not break off a running wait.
  const close = useEffectEvent(onClose)
  // What is typed on is meant for what opens, and goes nowhere if nothing does.
  useEffect(() => {
    if (!isAwaitingFiles) return
    // Set when holdTyping runs its callback, which has to happen before the clean-up does. Calling
    // it settles the promise that holdTyping was given.
    let endWait!: () => void
    void holdTyping(() => new Promise<void>(resolve => (endWait = resolve)))
    const listening = new AbortController()
    const options = { capture: true, signal: listening.signal }
    // Keys that are held come no further than to the window.
    addEventListener('keydown', ({ key }) => key === 'Escape' && close(), options)
    // A press gives up the wait and makes the field editable again, while Escape closes the whole
    // palette.
    addEventListener('pointerdown', () => setAwaitingFiles(false), options)
    return () => {
      listening.abort()
      // Without a choice the held keys have no receiver. They are dropped before endWait settles
      // the hold.
      if (!hasChosen.current) {
        dropTypedOn()
        giveKeyboardToFront()
      }
      endWait()
    }
  }, [isAwaitingFiles])
  // Called from a promise that an earlier render set up, yet sees the selection of the latest one.
  // Suppose "main.rs" has a site selected while the files are still searched: nothing is chosen
  // and the wait goes on. An entry that cannot give way is chosen even before the search ends.
  const chooseFound = useEffectEvent(() => {
    // The name of a file must not go to a search engine because its machine is slow or was lost.
    const areFilesKnown = !isSearchingFiles && isConnected
    if (selected && (areFilesKnown || !mayGiveWay)) choose(selected)
    // Reached without a choice, too, for example when nothing was found or the connection was
    // lost. The field then takes typing again.
    if (!isSearchingFiles) setAwaitingFiles(false)
  })
  // Reduced to yes or no, so that the effect below starts anew when a result appears or vanishes,
  // but not for another entry in its place.
  const hasResult = selected !== undefined
  useEffect(() => {
    if (!isAwaitingFiles) return
    let isWanted = true
    // Whoever has waited for so long wants what they see. Whoever types on has not seen it.
    const isFound = hasResult && !isSearchingFiles
    // With a result and a finished search the choice follows at once. Otherwise it is tried after
    // the pause, and once more when the search ends, because that reruns this effect.
    const waited = isFound ? Promise.resolve() : typingPaused(null, LOOKS_UP_AFTER_MS)
    void waited.then(() => isWanted && chooseFound())
    return () => {
      isWanted = false
    }
  }, [isAwaitingFiles, isSearchingFiles, hasResult])
  // A question without an agent gets the plain hint for opening once the agents are known, even if
  // there are none, and no hint until then.
  const hintOf = ({ action }: SearchEntry) => {
    if (action.type === 'web' && action.search) return t('shell.search.hints.search')
    if (action.type !== 'ask' || action.agent) return t(SEARCH_HINT_KEYS[action.type])
    return offered && t('common.actions.open')
  }
  // With sections that start at 0, 1 and 5, Tab leads from 3 to 5 and Shift+Tab from 3 to 1. Past
  // either end it wraps: from 5 to 0, and from 0 back to 5. It finds the starts by identity, so a
  // section needs a first item that is the same object in `entries`.
  const selectNextSection = (step: 1 | -1) => {
    const starts = sections.map(({ items }) => entries.indexOf(items[0]!))
    const next =
      step > 0 ? starts.find(start => start > selectedIndex) : starts.findLast(start => start < selectedIndex)
    setWantedIndex(next ?? (step > 0 ? 0 : (starts.at(-1) ?? 0)))
  }

  const followKeys = (press: KeyboardEvent) => {
    // Such a key belongs to the input method.
    if (press.nativeEvent.isComposing) return
    // The agent menu is asked first, so that it can take keys that would otherwise move the
    // selection. A key that was used goes no further, which also keeps Tab from moving the focus.
    if (agentMenu.takeKey(press.key) || takeKey(press)) {
      press.preventDefault()
      press.stopPropagation()
    }
  }
  // Tells whether the key was used. Any other key is left to the field as ordinary typing.
  const takeKey = ({ key, shiftKey }: KeyboardEvent): boolean => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[key]
    const canChooseAgent = selected?.action.type === 'ask' && agentMenu.agents.length > 0
    // Whoever has moved to another place has made a choice, so only the first place waits, and
    // only if it is empty or may give way to a file.
    const isEarly = isSearchingFiles && wantedIndex === 0 && (!selected || mayGiveWay)
    // Wraps at both ends: of 5 entries, up from 0 gives 4 and down from 4 gives 0. The lower bound
    // of 1 avoids a remainder by zero, which would be NaN.
    if (step) setWantedIndex((selectedIndex + step + entries.length) % Math.max(1, entries.length))
    else if (key === 'Tab') selectNextSection(shiftKey ? -1 : 1)
    else if (key === 'Enter' && isEarly) setAwaitingFiles(true)
    else if (key === 'Enter') selected && choose(selected)
    else if (key === 'Escape') onClose()
    else if (key === 'ArrowRight' && canChooseAgent) agentMenu.open()
    else return false
    return true
  }

  return (
    <ModalLayer aria-label={t('common.actions.search')} onKeyDown={followKeys} onOutsidePress={onClose}>
      <div className="floating search-palette">
        <div className="search-input">
          <Search />
          <input
            ref={field}
            type="text"
            aria-label={t('common.actions.search')}
            aria-controls={`${id}-results`}
            aria-activedescendant={selected && rowId(selected)}
            placeholder={t('shell.search.placeholder')}
            spellCheck={false}
            value={query}
            readOnly={isAwaitingFiles}
            onChange={event => changeQuery(event.target.value)}
            // A press beside the results would take it away.
            onBlur={({ target }) => target.focus()}
          />
          {isSearchingFiles && <span className="appears-late">{t('shell.search.searchingFiles')}</span>}
        </div>
        <div
          ref={list}
          id={`${id}-results`}
          className="search-results"
          role="listbox"
          aria-label={t('common.actions.search')}
          onScroll={agentMenu.close}
        >
          {sections.map(({ title, items }) => (
            // biome-ignore lint/a11y/useSemanticElements: a list box has no other groups
            <div key={title} role="group" aria-label={title}>
              <small aria-hidden>{title}</small>
              {items.map(entry => (
                <SearchResultRow
                  key={entry.id}
                  id={rowId(entry)}
                  entry={entry}
                  text={parseSearchQuery(query).text}
                  isSelected={entry === selected}
                  hint={hintOf(entry)}
                  onPoint={() => setWantedIndex(entries.indexOf(entry))}
                  onChoose={() => choose(entry)}
                >
                  {entry.action.type === 'ask' && agentMenu.agents.length > 0 && (
                    <AgentChooser menu={agentMenu} onOpen={() => setWantedIndex(entries.indexOf(entry))} />
                  )}
                </SearchResultRow>
              ))}
            </div>
          ))}
          {entries.length === 0 && <NothingFound isSearch={query.trim() !== ''} />}
        </div>
        <SearchFooter />
      </div>
    </ModalLayer>
  )
}

/**
 * A query of nothing but spaces counts as no search, so the note then depends on the connection.
 */
function NothingFound({ isSearch }: { isSearch: boolean }) {
  const { t } = useTranslator()
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const key = isConnected ? 'shell.search.nothingOpen' : 'shell.search.notConnected'
  return <p className="empty-note">{t(isSearch ? 'shell.search.noMatches' : key)}</p>
}

/** The keys that lead further. */
function SearchFooter() {
  const { t } = useTranslator()

  return (
    <footer>
      <span>{t('shell.search.footer.open')}</span>
      <span>{t('shell.search.footer.nextGroup')}</span>
      {SEARCH_PREFIXES.map(({ prefix, kind }) => (
        <span key={prefix}>
          <kbd>{prefix}</kbd> {t(`shell.search.footer.prefixes.${kind}`)}
        </span>
      ))}
    </footer>
  )
}
