/*
 * Draws a find bar over a `FindControl`, which holds the query, the matches and the progress. The
 * bar keeps no state of its own: typing, keys and buttons call the control, and the status is
 * worked out anew from it at each render.
 */
import { ChevronDown, ChevronUp, X } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef } from 'react'
import { activeLocale, type t as translate } from '../../../locales/i18n'
import { percentText } from '../localization/percent-text'
import { useTranslator } from '../localization/use-translator'
import { IconButton } from '../look/icon-button'
import type { FindControl } from './find-control'
import { keepKeyboardInField } from './keep-keyboard-in-field'
import './find-bar.css'

interface FindBarProps {
  search: FindControl
  /** Another number gives the keyboard to the field. */
  focusRequest: number
  /**
   * Names the field for screen readers, in place of the general wording.
   */
  label?: string
}

/** Finds in whatever its control searches. */
export function FindBar({ search, focusRequest, label }: FindBarProps) {
  const { t } = useTranslator()
  const field = useRef<HTMLInputElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each request counts, also when the bar is open
  useEffect(() => {
    // A closed bar has no field yet. Once it opens, this effect runs again.
    if (!search.open) return
    field.current?.focus()
    field.current?.select()
  }, [search.open, focusRequest])

  // Must stay below the hooks, which React needs to run in the same order at every render.
  if (!search.open) return null
  const { query, count, error, step, close } = search
  const followKey = (press: KeyboardEvent) => {
    // Enter and Escape belong to the input method while it composes.
    if (press.nativeEvent.isComposing) return
    if (press.key === 'Escape') close()
    else if (press.key === 'Enter') step(press.shiftKey ? -1 : 1)
    else return
    press.preventDefault()
    // Keeps a key used here from also reaching handlers around the bar, where Escape could close
    // more than the bar.
    press.stopPropagation()
  }

  return (
    <search className="find-bar">
      <input
        ref={field}
        type="text"
        aria-label={label ?? t('files.find.data')}
        placeholder={t('files.find.placeholder')}
        spellCheck={false}
        value={query}
        onChange={({ target }) => search.setQuery(target.value)}
        onKeyDown={followKey}
      />
      <output title={error ?? undefined}>{statusText(search, t)}</output>
      <IconButton
        label={t('files.find.previous')}
        title={t('files.find.previousHint')}
        disabled={count === 0}
        onMouseDown={keepKeyboardInField}
        onClick={() => step(-1)}
      >
        <ChevronUp />
      </IconButton>
      <IconButton
        label={t('files.find.next')}
        title={t('files.find.nextHint')}
        disabled={count === 0}
        onMouseDown={keepKeyboardInField}
        onClick={() => step(1)}
      >
        <ChevronDown />
      </IconButton>
      <IconButton label={t('files.find.close')} title={t('files.find.closeHint')} onClick={close}>
        <X />
      </IconButton>
    </search>
  )
}

/**
 * The first case that fits wins: an error, then nothing for an inactive search, then the result. A
 * running search shows its position too, once there are matches.
 */
function statusText(
  { active, searching, progress, error, ...search }: FindControl,
  t: typeof translate,
): string {
  if (error !== null) return t('files.find.failed')
  if (!active) return ''
  const position = positionText(search, t)
  // An empty position means no matches, which is final only when the search is over.
  if (!searching) return position || t('files.find.noResults')
  // Rounded down, so that 0.999 gives 0.99 and a search still running does not claim to be
  // complete.
  const status =
    progress === null
      ? t('files.find.searching')
      : t('files.find.searchingProgress', { percent: percentText(Math.floor(progress * 100) / 100) })
  return position ? t('files.find.positionStatus', { position, status }) : status
}

/**
 * `current` counts from 0 and is shown from 1: with `current` 2 and `count` 12 it is the third of
 * 12. A truncated count gets its own wording, as there may be more matches.
 */
function positionText(
  { count, current, truncated }: Pick<FindControl, 'count' | 'current' | 'truncated'>,
  t: typeof translate,
): string {
  if (count === 0) return ''
  const total = truncated ? t('files.find.truncatedTotal', { count }) : count.toLocaleString(activeLocale())
  return t('files.find.position', { current: current + 1, total })
}
