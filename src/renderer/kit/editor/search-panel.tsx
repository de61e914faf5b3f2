/*
 * Draws the editor's search panel with React, inside an element that the editor places above the
 * text. The query lives in the editor state alone: a field or button dispatches a new query, the
 * editor calls `update`, and that renders the panel again with what the state now holds. Keys
 * pressed in the panel go through one handler, which falls back on the editor's own bindings.
 */
import {
  closeSearchPanel,
  findNext,
  findPrevious,
  getSearchQuery,
  replaceAll,
  replaceNext,
  SearchQuery,
  setSearchQuery,
} from '@codemirror/search'
import { type EditorView, type Panel, runScopeHandlers } from '@codemirror/view'
import { CaseSensitive, ChevronDown, ChevronUp, Regex, WholeWord, X } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef } from 'react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { useTranslator } from '../localization/use-translator'
import { IconButton } from '../look/icon-button'
import './search-panel.css'

/** Finds and replaces. The editor holds the query. */
export function createSearchPanel(editor: EditorView): Panel {
  const dom = document.createElement('div')
  const root = createRoot(dom)
  const draw = () => root.render(<SearchPanel editor={editor} query={getSearchQuery(editor.state)} />)
  return {
    dom,
    top: true,
    // The very next key must reach the field, not the text.
    mount: () => flushSync(draw),
    // Queries are compared by identity, so typing in the document or moving the cursor does not
    // render the panel again.
    update({ state, startState }) {
      if (getSearchQuery(state) !== getSearchQuery(startState)) draw()
    },
    // The editor may go while React is drawing, which then must not be interrupted.
    destroy: () => queueMicrotask(() => root.unmount()),
  }
}

/**
 * The first item is both the field of `SearchQuery` that a button flips and the one its pressed
 * state is read from. `as const` keeps these names exact, so that `query[option]` has a type.
 */
const OPTIONS = [
  ['caseSensitive', 'files.editor.matchCase', CaseSensitive],
  ['wholeWord', 'files.editor.wholeWord', WholeWord],
  ['regexp', 'files.editor.regularExpression', Regex],
] as const

function SearchPanel({ editor, query }: { editor: EditorView; query: SearchQuery }) {
  const { t } = useTranslator()
  const field = useRef<HTMLInputElement>(null)
  useEffect(() => {
    // The editor looks for this attribute when it is asked to find again.
    field.current?.setAttribute('main-field', 'true')
    // With the old text selected, the first letter typed replaces it.
    field.current?.focus()
    field.current?.select()
  }, [])

  // A query is replaced as a whole, so the fields not named are copied over: `change({ regexp:
  // true })` keeps the text, the replacement and the other options.
  const change = (fields: Partial<SearchQuery>) =>
    editor.dispatch({ effects: setSearchQuery.of(new SearchQuery({ ...query, ...fields })) })
  const followKey = (press: KeyboardEvent) => {
    const { key, shiftKey, target, nativeEvent } = press
    // Enter then accepts what an input method has composed, and must not search.
    if (nativeEvent.isComposing) return
    // In the first field Enter finds, backwards with Shift. In the other input it replaces. On a
    // button neither branch applies, and unless a binding takes the key, the browser presses the
    // button.
    if (key === 'Enter' && target === field.current) (shiftKey ? findPrevious : findNext)(editor)
    else if (key === 'Enter' && target instanceof HTMLInputElement) replaceNext(editor)
    else if (!runScopeHandlers(editor, nativeEvent, 'search-panel')) return
    // Reached only by keys that were acted on. The others returned above, so that letters still
    // get typed.
    press.preventDefault()
  }

  return (
    <search className="editor-search" onKeyDown={followKey}>
      <input
        ref={field}
        type="text"
        aria-label={t('files.document.find')}
        aria-invalid={query.search !== '' && !query.valid}
        placeholder={t('files.find.placeholder')}
        value={query.search}
        onChange={({ target }) => change({ search: target.value })}
      />
      <span>
        {OPTIONS.map(([option, label, Icon]) => (
          <IconButton
            key={option}
            label={t(label)}
            aria-pressed={query[option]}
            onClick={() => change({ [option]: !query[option] })}
          >
            <Icon />
          </IconButton>
        ))}
        <IconButton label={t('files.find.previous')} onClick={() => findPrevious(editor)}>
          <ChevronUp />
        </IconButton>
        <IconButton label={t('files.find.next')} onClick={() => findNext(editor)}>
          <ChevronDown />
        </IconButton>
        <IconButton label={t('files.find.close')} onClick={() => closeSearchPanel(editor)}>
          <X />
        </IconButton>
      </span>
      {!editor.state.readOnly && (
        <>
          <input
            type="text"
            aria-label={t('files.editor.replace')}
            placeholder={t('files.editor.replace')}
            value={query.replace}
            onChange={({ target }) => change({ replace: target.value })}
          />
          <span>
            <button type="button" className="button" onClick={() => replaceNext(editor)}>
              {t('files.editor.replace')}
            </button>
            <button type="button" className="button" onClick={() => replaceAll(editor)}>
              {t('files.editor.replaceAll')}
            </button>
          </span>
        </>
      )}
    </search>
  )
}
