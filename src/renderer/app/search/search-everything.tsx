import { searchPalette } from '../../features/search/search-slot'
import { UnifiedSearchPalette } from '../../features/search/unified-search-palette'
import { appCommandList } from '../commands/app-command-list'
import { runSearchResult } from './run-search-result'

/**
 * The search palette, while it is open. It is there from the start, unlike other dialogs: what is typed right after its
 * shortcut is meant for it.
 */
export function SearchEverything() {
  const opening = searchPalette.use()
  return (
    opening && (
      <UnifiedSearchPalette
        initialQuery={opening.query}
        listCommands={appCommandList}
        onAction={runSearchResult}
        onClose={searchPalette.close}
      />
    )
  )
}
