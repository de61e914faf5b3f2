import {
  getSearchQuery,
  highlightSelectionMatches,
  openSearchPanel,
  SearchQuery,
  search,
  searchKeymap,
  searchPanelOpen,
  setSearchQuery,
} from '@codemirror/search'
import { type Extension, Prec } from '@codemirror/state'
import { EditorView, keymap, type ViewUpdate } from '@codemirror/view'
import { lastFindQuery, rememberFindQuery } from '../find/last-find-query'

export const editorSearchExtensions: Extension = [
  search({ top: true }),
  highlightSelectionMatches(),
  // Terminals find with Command+F on every system.
  Prec.highest(keymap.of(['Mod-f', 'Meta-f'].map(key => ({ key, run: find, scope: 'editor search-panel' })))),
  keymap.of(searchKeymap),
  EditorView.updateListener.of(shareQuery),
]

function find(editor: EditorView): boolean {
  if (editor.state.selection.main.empty && lastFindQuery() !== '') {
    const query = new SearchQuery({ ...getSearchQuery(editor.state), search: lastFindQuery() })
    editor.dispatch({ effects: setSearchQuery.of(query) })
  }
  return openSearchPanel(editor)
}

function shareQuery({ state, startState }: ViewUpdate): void {
  if (!searchPanelOpen(state)) return
  const text = getSearchQuery(state).search
  if (!searchPanelOpen(startState) || text !== getSearchQuery(startState).search) rememberFindQuery(text)
}
