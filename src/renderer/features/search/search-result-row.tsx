/*
 * Draws one search result as an option of a list, with the matched words marked in its title. The
 * row holds no state: its parent says which row is selected and hears of pointing and choosing.
 * The hint keys at the end give the text for each type of action.
 */
import type { ReactNode } from 'react'
import { matchedParts } from '../../../domain/search/matched-parts'
import type { TextKey } from '../../../locales/text-key'
import { AddressText } from '../../kit/look/address-text'
import { classNames } from '../../kit/look/class-names'
import type { SearchAction, SearchEntry } from './search-entry'
import { SearchResultIcon } from './search-result-icon'

interface SearchResultRowProps {
  id: string
  entry: SearchEntry
  /** The words that were searched for. */
  text: string
  isSelected: boolean
  /** What choosing it does. */
  hint: string | null
  /**
   * Called on every pointer move over the row, so it may run many times for the same entry.
   */
  onPoint: () => void
  /**
   * Clicks on the children bubble up to here as well, unless they stop them as AgentChooser does.
   */
  onChoose: () => void
  /** What else can be chosen about it. */
  children?: ReactNode
}

export function SearchResultRow(props: SearchResultRowProps) {
  const { id, entry, text, isSelected, hint, onPoint, onChoose, children } = props
  // The subtitle of a web search is a phrase, not an address, so it is shown as plain text.
  const isAddress = entry.action.type === 'web' && !entry.action.search
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the field has the keyboard
    <div
      id={id}
      className={classNames('row search-result', { 'is-active': isSelected })}
      role="option"
      aria-selected={isSelected}
      onPointerMove={onPoint}
      onClick={onChoose}
    >
      <SearchResultIcon entry={entry} />
      <span className="search-title" title={entry.title}>
        {matchedParts(entry.title, text).map(({ text, isMatch }, index) =>
          // biome-ignore lint/suspicious/noArrayIndexKey: the pieces have no other name
          isMatch ? <mark key={index}>{text}</mark> : text,
        )}
      </span>
      <span className="search-subtitle" title={entry.subtitle}>
        {isAddress && entry.subtitle ? <AddressText value={entry.subtitle} /> : entry.subtitle}
      </span>
      {isSelected && hint && <span className="search-hint">{hint}</span>}
      {children}
    </div>
  )
}

/**
 * Keyed by the type of the action, not by the kind of the entry: agents and tabs are both of kind
 * "session" but have different actions. A new type of action without a hint here fails to compile,
 * while "as const" keeps the exact keys for the translator.
 */
export const SEARCH_HINT_KEYS = {
  history: 'shell.search.hints.resume',
  file: 'common.actions.open',
  command: 'shell.search.hints.run',
  settings: 'shell.search.hints.run',
  agents: 'shell.search.hints.run',
  'focus-agent': 'shell.search.hints.goTo',
  'focus-tab': 'shell.search.hints.goTo',
  web: 'common.actions.open',
  ask: 'shell.search.hints.ask',
  server: 'shell.search.hints.connect',
} as const satisfies Record<SearchAction['type'], TextKey>
