/*
 * Sets up finding in an editor and ties its query to the one remembered across the app. Opening
 * the panel brings the remembered text in, and while the panel is open its text is handed back.
 */
import {
  getSearchQuery,
  gotoLine,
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
import { createSearchPanel } from './search-panel'

/** The keys of editors, and those that find in a terminal. */
const FIND_KEYS = [{ key: 'Mod-f' }, { linux: 'Meta-f' }, { linux: 'Ctrl-Shift-f' }]

export const editorSearchExtensions: Extension = [
  search({ createPanel: createSearchPanel }),
  highlightSelectionMatches(),
  Prec.highest(keymap.of(FIND_KEYS.map(keys => ({ ...keys, run: find, scope: 'editor search-panel' })))),
  // The package's own field for going to a line has neither our look nor our languages.
  keymap.of(searchKeymap.filter(({ run }) => run !== gotoLine)),
  EditorView.updateListener.of(shareQuery),
]

/**
 * Without a selection the remembered text goes in before the panel opens, and the spread keeps the
 * other options of the query. With one, `openSearchPanel` decides.
 */
function find(editor: EditorView): boolean {
  if (editor.state.selection.main.empty && lastFindQuery() !== '') {
    const query = new SearchQuery({ ...getSearchQuery(editor.state), search: lastFindQuery() })
    editor.dispatch({ effects: setSearchQuery.of(query) })
  }
  return openSearchPanel(editor)
}

/**
 * Hands on the text only when the panel opens or the text changes. Else any update here, such as a
 * cursor move, would overwrite what was since searched elsewhere.
 */
function shareQuery({ state, startState }: ViewUpdate): void {
  if (!searchPanelOpen(state)) return
  const text = getSearchQuery(state).search
  if (!searchPanelOpen(startState) || text !== getSearchQuery(startState).search) rememberFindQuery(text)
}
