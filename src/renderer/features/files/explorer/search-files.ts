/*
 * Sends the explorer's query to the service after a pause in typing and stores the answer. Changed
 * inputs clear the old rows before scheduling, while a raised `searchRound` schedules with the
 * rows in place. Both ways cancel what was waiting and outdate what is under way.
 */
import { shallow } from 'zustand/vanilla/shallow'
import { asOne } from '../../../../domain/as-one'
import { isSearch } from './explorer-rows'
import { type ExplorerState, explorer } from './explorer-store'
import { showInBanner } from './listings'

const TYPING_PAUSE_MS = 250

/** Searches whenever the query or its folder changes. A search that is only repeated keeps its rows meanwhile. */
export function keepSearch(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let newest = 0
  // A request that has been sent cannot be called back, so raising the counter makes its answer
  // count for nothing. This also serves as the cleanup.
  const abandon = () => {
    clearTimeout(timer)
    newest++
  }
  const send = async () => {
    // If `newest` was 3 on sending and another key has made it 4, neither the answer nor a failure
    // is stored.
    const own = newest
    const { location, query, includeExcluded } = explorer.getState()
    try {
      const search = await quilfen.searchFiles(location.path, query, includeExcluded)
      if (own === newest) explorer.setState({ search, searching: false })
    } catch (failure) {
      if (own !== newest) return
      explorer.setState({ searching: false })
      showInBanner(failure)
    }
  }
  const schedule = () => {
    abandon()
    // Set before the pause, so the search counts as running from the first key on.
    const searching = isSearch(explorer.getState())
    explorer.setState({ searching })
    if (searching) timer = setTimeout(send, TYPING_PAUSE_MS)
  }
  const searchAnew = () => {
    explorer.setState({ search: null })
    schedule()
  }
  return asOne(
    explorer.subscribe(searchInputs, searchAnew, { equalityFn: shallow, fireImmediately: true }),
    explorer.subscribe(({ searchRound }) => searchRound, schedule),
    abandon,
  )
}

/**
 * Emptying the query also changes the search inputs, so `keepSearch` drops the rows and any answer
 * still to come.
 */
export function closeSearch(): void {
  explorer.setState({ isSearchOpen: false, query: '' })
}

function searchInputs({ query, location, includeExcluded }: ExplorerState): unknown[] {
  return [query, location.path, includeExcluded]
}
