/*
 * Shows the explorer's search field and writes what is typed into the explorer store, without
 * starting a search itself. From the results in that store it tells only whether they are partial
 * and which paths could not be read. Opening and leaving are plain functions, so the menu and the
 * key handling can call them too.
 */
import { Search, X } from 'lucide-react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { explorer } from '../explorer/explorer-store'
import { closeSearch } from '../explorer/search-files'
import { focusTree } from './tree-focus'

export function FileSearchBox() {
  const { t } = useTranslator()
  const isOpen = explorer.use(state => state.isSearchOpen)
  const query = explorer.use(state => state.query)
  const includeExcluded = explorer.use(state => state.includeExcluded)
  const search = explorer.use(state => state.search)
  const unreadable = search?.unreadablePaths ?? []
  if (!isOpen) return null

  return (
    <search className="explorer-search">
      <div className="search-field">
        <Search />
        <input
          ref={takeKeyboard}
          type="search"
          maxLength={256}
          spellCheck={false}
          aria-label={t('files.explorer.search.label')}
          placeholder={t('files.explorer.search.placeholder')}
          value={query}
          onChange={event => explorer.setState({ query: event.target.value })}
        />
        <IconButton label={t('files.explorer.search.close')} onClick={leaveSearch}>
          <X />
        </IconButton>
      </div>
      {query !== '' && (
        <label>
          <input
            type="checkbox"
            checked={includeExcluded}
            onChange={event => explorer.setState({ includeExcluded: event.target.checked })}
          />
          {t('files.explorer.search.includeExcluded')}
        </label>
      )}
      {search?.truncated && <p>{t('files.explorer.search.partial')}</p>}
      {unreadable.length > 0 && (
        <p title={unreadable.join('\n')}>
          {t('files.explorer.search.unreadable', { count: unreadable.length })}
        </p>
      )}
    </search>
  )
}

/**
 * A field that is already there is focused here, with its text selected. One that is not yet
 * rendered is not found, and takes the keyboard through its ref once it is mounted.
 */
export function openSearch(): void {
  explorer.setState({ isSearchOpen: true })
  takeKeyboard(document.querySelector('.explorer-search input'))
}

export function leaveSearch(): void {
  closeSearch()
  focusTree()
}

/**
 * React also calls a ref with null at unmounting, hence the optional calls. The function must keep
 * its identity between renders: an inline ref would run again at each keystroke and select the
 * text being typed.
 */
function takeKeyboard(field: HTMLInputElement | null): void {
  field?.focus()
  field?.select()
}
