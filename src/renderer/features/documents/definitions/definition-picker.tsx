/*
 * Shows the candidates for a word in a popup that is placed within its parent's bounds. The list
 * takes the focus once and keeps it, while the arrow keys and the pointer only move an index that
 * marks the active candidate. The search may still be running, so candidates can come and go under
 * that index, and a status line below tells how far it is. Choosing and closing are left to the
 * owner through the two callbacks.
 */
import {
  type KeyboardEvent,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import type { DefinitionCandidate } from '../../../../domain/documents/code-definitions'
import {
  type DefinitionAnchor,
  definitionPopupPosition,
} from '../../../../domain/documents/definition-popup-position'
import { baseName } from '../../../../domain/files/paths'
import { shownName } from '../../../../domain/files/shown-name'
import { t } from '../../../../locales/i18n'
import { FileIcon } from '../../../kit/files/file-icon'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import './definition-picker.css'

export interface DefinitionPickerState {
  word: string
  /** The folder that is searched. */
  root: string
  anchor: DefinitionAnchor
  candidates: readonly DefinitionCandidate[]
  /**
   * Only a failed search carries an error. Candidates are kept apart from the phase, so those
   * found so far can be shown in each of them.
   */
  search: { phase: 'searching' | 'done' | 'truncated' } | { phase: 'failed'; error: string }
}

interface DefinitionPickerProps extends DefinitionPickerState {
  onChoose: (candidate: DefinitionCandidate) => void
  onClose: () => void
}

/** The lines that may define a word. It stays inside its parent. */
export function DefinitionPicker({ onChoose, onClose, ...picker }: DefinitionPickerProps) {
  const { t } = useTranslator()
  const { word, root, anchor, candidates } = picker
  const id = useId()
  const popup = useRef<HTMLDivElement>(null)
  const list = useRef<HTMLDivElement>(null)
  const [wanted, setWanted] = useState(0)
  // The wanted index may point past a list that has become shorter: 5 of 3 candidates gives 2, and
  // an empty list gives 0.
  const active = Math.min(wanted, Math.max(0, candidates.length - 1))
  const status = statusOf(picker)

  // Without a dependency list this runs after each render, as new candidates or a status change
  // the popup's size. Being a layout effect, it moves the popup before the browser paints.
  useLayoutEffect(() => {
    const element = popup.current!
    const { left, top } = definitionPopupPosition(anchor, sizeOf(element), sizeOf(element.parentElement!))
    Object.assign(element.style, { left: `${left}px`, top: `${top}px` })
  })
  useEffect(() => {
    // The children of the list must stay exactly the candidates in their order, or the index would
    // scroll to the wrong one.
    list.current?.children[active]?.scrollIntoView({ block: 'nearest' })
  }, [active])

  // Sees the latest onClose, though the listener is added only once.
  const closeFromOutside = useEffectEvent(({ target }: PointerEvent) => {
    if (!popup.current?.contains(target as Node)) onClose()
  })
  useEffect(() => {
    list.current?.focus({ preventScroll: true })
    // Listening in the capture phase notices a press outside even when the element there stops the
    // event.
    addEventListener('pointerdown', closeFromOutside, true)
    return () => removeEventListener('pointerdown', closeFromOutside, true)
  }, [])

  const followKey = (press: KeyboardEvent) => {
    // Adding the length keeps the remainder from turning negative: from 0 of 3, a step up gives 2.
    // With no candidates the remainder is NaN, which becomes 0.
    const step = (by: number) => setWanted((active + by + candidates.length) % candidates.length || 0)
    if (press.key === 'ArrowDown') step(1)
    else if (press.key === 'ArrowUp') step(-1)
    else if (press.key === 'Escape') onClose()
    else if (press.key === 'Enter' && candidates[active]) onChoose(candidates[active])
    else return
    // Only keys used here get this far. They neither scroll the list nor reach handlers further
    // out, while all others go on as usual.
    press.preventDefault()
    press.stopPropagation()
  }

  const label = t('files.definitions.label', { word })
  return (
    <div
      ref={popup}
      className="menu definition-picker"
      role="dialog"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={followKey}
    >
      <header>
        <code>{word}</code>
        {candidates.length > 0 && <small>{t('files.definitions.count', { count: candidates.length })}</small>}
      </header>
      <div
        ref={list}
        role="listbox"
        aria-label={label}
        aria-activedescendant={`${id}-${active}`}
        tabIndex={0}
      >
        {candidates.map((candidate, index) => (
          <button
            type="button"
            key={`${candidate.path}:${candidate.line}`}
            id={`${id}-${index}`}
            className={classNames('definition', { 'is-active': index === active })}
            role="option"
            aria-selected={index === active}
            tabIndex={-1}
            onPointerMove={() => setWanted(index)}
            onClick={() => onChoose(candidate)}
          >
            <FileIcon name={baseName(candidate.path)} />
            <span>{`${shownName(candidate.path)}:${candidate.line}`}</span>
            <small title={candidate.path}>{folderOf(candidate.path, root)}</small>
            <small>{candidate.kind}</small>
            <code lang="en" title={candidate.signature}>
              {candidate.signature}
            </code>
          </button>
        ))}
      </div>
      {status && <p role="status">{status}</p>}
    </div>
  )
}

/**
 * The order matters: an empty list means that there is no definition only once the search has
 * neither failed nor is still running.
 */
function statusOf({ word, candidates, search }: DefinitionPickerState): string | undefined {
  if (search.phase === 'failed') return t('files.definitions.failed', { error: search.error })
  if (search.phase === 'searching') return t('files.definitions.searching')
  if (candidates.length === 0) return t('files.definitions.none', { word })
  return search.phase === 'truncated' ? t('files.definitions.truncated') : undefined
}

/**
 * With the root /a/b, the path /a/b/src/x.ts gives src/, and a file directly in the root gives an
 * empty text. A path outside the root keeps its whole folder. The slash in the comparison keeps
 * /a/bc from counting as inside /a/b.
 */
function folderOf(path: string, root: string): string {
  return path.slice(path.startsWith(`${root}/`) ? root.length + 1 : 0, path.lastIndexOf('/') + 1)
}

function sizeOf({ offsetWidth, offsetHeight }: HTMLElement) {
  return { width: offsetWidth, height: offsetHeight }
}
