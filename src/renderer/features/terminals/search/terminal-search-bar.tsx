/*
 * Shows the search field of one pane and passes what is typed in it to that pane's
 * `TerminalSearch`, whose status store gives back the count. The last query is shared through
 * `rememberFindQuery`, so a bar opens with what was looked for last. A module variable outlives
 * the component: a bar that is removed while the connection is down leaves its query there, and
 * the next one for the same pane takes it up.
 */
import { ChevronDown, ChevronUp, X } from 'lucide-react'
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { keepKeyboardInField } from '../../../kit/find/keep-keyboard-in-field'
import { lastFindQuery, rememberFindQuery } from '../../../kit/find/last-find-query'
import { isStroke } from '../../../kit/keys/pressed-strokes'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { frontLeafId } from '../../../model/selection/front-view'
import { shell } from '../../../model/state/shell-store'
import type { TerminalSearch } from './terminal-search'
import './terminal-search-bar.css'

interface TerminalSearchBarProps {
  paneId: string
  search: TerminalSearch
}

/** In which its user was typing when the machine was lost. The terminal goes with that, and comes back with it. */
let interrupted: { paneId: string; query: string } | undefined

/** Finds text in a terminal's output. Command+F opens it in the selected pane. */
export function TerminalSearchBar({ paneId, search }: TerminalSearchBarProps) {
  const { t } = useTranslator()
  // `total` is null when the screen shows matches that no search has counted. The count is hidden
  // then, but the arrows stay enabled, since a step searches anew.
  const { current, total, isSearching } = useStore(search.status)
  // Read before the layout effect clears `interrupted`, so the first render already has the field
  // that the effect focuses.
  const [isOpen, setOpen] = useState(interrupted?.paneId === paneId)
  const [query, setQuery] = useState((isOpen && interrupted?.query) || '')
  const field = useRef<HTMLInputElement>(null)

  const find = (text: string) => {
    setQuery(text)
    rememberFindQuery(text)
    void search.search(text)
  }
  // Searching for nothing ends a search under way, removes the highlights and returns the pane to
  // the live screen. The remembered query stays for the next opening.
  const close = () => {
    setOpen(false)
    void search.search('')
  }
  const followKey = ({ key, shiftKey, nativeEvent }: KeyboardEvent) => {
    // Enter and Escape belong to the input method while it composes, and must neither step nor
    // close.
    if (nativeEvent.isComposing) return
    if (key === 'Escape') close()
    else if (key === 'Enter') void search.navigate(shiftKey ? -1 : 1)
  }

  // While the field is still in the page.
  useLayoutEffect(() => {
    const restored = interrupted
    if (restored?.paneId === paneId) {
      // Cleared at once, so that it is restored only a single time.
      interrupted = undefined
      field.current?.focus()
      void search.search(restored.query)
    }
    return () => {
      const isLost = shell.getState().connectionState !== 'connected'
      // Takes the text from the field itself, because this closure would still hold the `query` of
      // the render in which the effect ran.
      if (isLost && field.current && document.activeElement === field.current)
        interrupted = { paneId, query: field.current.value }
    }
  }, [paneId, search])

  useEffect(() => {
    const open = (press: globalThis.KeyboardEvent) => {
      // Each mounted bar listens on the window, and `isForPane` lets just the selected pane's bar
      // answer.
      if (!isStroke(press, 'Meta+F') || press.defaultPrevented || !isForPane(press.target, paneId)) return
      press.preventDefault()
      press.stopPropagation()
      setOpen(true)
      const lastQuery = lastFindQuery()
      // Without a remembered query the field keeps the text it had.
      setQuery(text => lastQuery || text)
      if (lastQuery !== '') void search.search(lastQuery)
      // A closed bar has no field until React has rendered it, hence the wait for a frame. In an
      // open one this selects the text, so that typing replaces it.
      requestAnimationFrame(() => field.current?.select())
    }
    // In the capture phase the stroke is taken before the terminal or another element below the
    // window gets it.
    addEventListener('keydown', open, true)
    return () => removeEventListener('keydown', open, true)
  }, [paneId, search])

  if (!isOpen) return null
  return (
    <search className="floating terminal-search">
      <input
        ref={field}
        type="search"
        aria-label={t('shell.terminal.search.label')}
        placeholder={t('shell.terminal.search.placeholder')}
        value={query}
        onChange={({ target }) => find(target.value)}
        onKeyDown={followKey}
      />
      <output className="terminal-search-count">
        {isSearching ? '…' : query && total !== null && `${current}/${total}`}
      </output>
      <IconButton
        label={t('shell.terminal.search.previous')}
        disabled={total === 0}
        onMouseDown={keepKeyboardInField}
        onClick={() => search.navigate(-1)}
      >
        <ChevronUp />
      </IconButton>
      <IconButton
        label={t('shell.terminal.search.next')}
        disabled={total === 0}
        onMouseDown={keepKeyboardInField}
        onClick={() => search.navigate(1)}
      >
        <ChevronDown />
      </IconButton>
      <IconButton label={t('shell.terminal.search.close')} onMouseDown={keepKeyboardInField} onClick={close}>
        <X />
      </IconButton>
    </search>
  )
}

/** Whether a key was pressed in the selected pane, or nowhere. */
function isForPane(target: EventTarget | null, paneId: string): boolean {
  // Asks the store at the time of the press, so the listener need not be renewed when the
  // selection changes.
  if (frontLeafId(shell.getState()) !== paneId) return false
  // With nothing focused, keys go to the body, and then they count for the selected pane.
  if (!(target instanceof Element) || target === document.body) return true
  return target.closest(`[data-pane-id="${paneId}"]`) !== null
}
