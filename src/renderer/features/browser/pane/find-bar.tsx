/*
 * Drives the text search of a page from a small form. Each change of the field is remembered as
 * the last query and searched at once, while Enter and the arrow buttons step through the matches.
 * The counts come back through the page's status store, and a rise in findOpenings starts the bar
 * over with the remembered query.
 */
import { ChevronDown, ChevronUp, X } from 'lucide-react'
import { type FormEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { closeOnEscape } from '../../../kit/dialogs/close-on-escape'
import { keepKeyboardInField } from '../../../kit/find/keep-keyboard-in-field'
import { lastFindQuery, rememberFindQuery } from '../../../kit/find/last-find-query'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import type { TabPage } from './tab-page'

/** Finds text in the page, which goes on meanwhile. */
export function FindBar({ page }: { page: TabPage }) {
  const { t } = useTranslator()
  const { current, total } = useStore(page.status, status => status.matches)
  const openings = useStore(page.status, status => status.findOpenings)
  const [text, setText] = useState(lastFindQuery)
  const field = useRef<HTMLInputElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked for once more, the bar begins anew
  useEffect(() => {
    // Read again here because the initial state covers just the first mount, and the last query
    // may have changed before a later opening.
    const query = lastFindQuery()
    if (query !== '') {
      setText(query)
      page.find(query, 1, false)
    }
    // Waits for the next frame, so the selection covers the query that setText has just put in and
    // typing replaces it.
    requestAnimationFrame(() => field.current?.select())
  }, [page, openings])

  // Searches with false as the last argument, as for a new text; the stepping calls below pass
  // true. An emptied field is passed on as well.
  const find = (changed: string) => {
    setText(changed)
    rememberFindQuery(changed)
    page.find(changed, 1, false)
  }
  // Reached by plain Enter and by the next button, which is the form's submit button. Without
  // preventDefault the form would be submitted and the window would navigate.
  const findNext = (submit: FormEvent) => {
    submit.preventDefault()
    page.find(text, 1, true)
  }
  const followKey = (press: KeyboardEvent) => {
    closeOnEscape(press, () => page.closeFind())
    // Plain Enter is left to the form's submit. During composition, Enter belongs to the input
    // method and must not step.
    if (press.key !== 'Enter' || !press.shiftKey || press.nativeEvent.isComposing) return
    // Keeps Shift+Enter from submitting the form too, which would step forward again right after
    // the step back.
    press.preventDefault()
    page.find(text, -1, true)
  }

  return (
    <form className="view-bar browser-find" onSubmit={findNext}>
      <input
        ref={field}
        type="search"
        aria-label={t('browser.find.label')}
        placeholder={t('browser.find.placeholder')}
        value={text}
        onChange={({ target }) => find(target.value)}
        onKeyDown={followKey}
      />
      <output className="browser-find-count">{total === 0 ? '0/0' : `${current}/${total}`}</output>
      <IconButton
        label={t('browser.find.previous')}
        onMouseDown={keepKeyboardInField}
        onClick={() => page.find(text, -1, true)}
      >
        <ChevronUp />
      </IconButton>
      <IconButton type="submit" label={t('browser.find.next')} onMouseDown={keepKeyboardInField}>
        <ChevronDown />
      </IconButton>
      <IconButton
        label={t('browser.find.close')}
        onMouseDown={keepKeyboardInField}
        onClick={() => page.closeFind()}
      >
        <X />
      </IconButton>
    </form>
  )
}
