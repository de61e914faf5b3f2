/*
 * Draws one commit as a row of the graph's list, and the chosen commit's details in a panel of
 * their own. A click anywhere in a row reports the commit's id to the parent, or null if the row
 * was selected already, so the selection lives in the parent and the row only shows it. Row and
 * panel share the helpers for the time and for short ids, and put the same words in place of an
 * empty subject or author.
 */
import { X } from 'lucide-react'
import { memo } from 'react'
import type { GraphRow } from '../../../../domain/git/git-graph-layout'
import type { GitCommit, GitWorktreeEntry } from '../../../../domain/git/git-records'
import { formatDateTime } from '../../../kit/localization/format-date-time'
import { formatRelativeTime } from '../../../kit/localization/format-relative-time'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { IconButton } from '../../../kit/look/icon-button'
import { inPieces } from '../../../kit/look/in-pieces'
import { GitWorktreeChip } from './git-worktree-chip'

interface CommitRowProps {
  row: GraphRow
  /** All of the repository. */
  worktrees: readonly GitWorktreeEntry[]
  isSelected: boolean
  /**
   * Null asks for no selection, as when the selected row is clicked again.
   */
  onSelect: (commitId: string | null) => void
}

/**
 * Memoized, so a new selection redraws only the rows whose isSelected changes, as long as the
 * parent hands over the same row, worktrees and onSelect.
 */
export const CommitRow = memo(
  ({ row: { commit, edges }, worktrees, isSelected, onSelect }: CommitRowProps) => {
    const { t } = useTranslator()
    // Concerns only the tooltip of the lanes, since the lines themselves are drawn by GraphLines.
    const isPassed = edges.some(({ kind }) => kind === 'continuation')
    const subject = commit.subject || t('files.graph.noMessage')

    return (
      // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard presses the subject, whose click arrives here
      <li
        className={classNames('commit-row', { 'is-selected': isSelected })}
        onClick={() => onSelect(isSelected ? null : commit.id)}
      >
        <span className="commit-lanes" title={isPassed ? t('files.graph.continuation') : undefined} />
        <span className="commit-message">
          <button type="button" className="commit-subject" title={subject} aria-pressed={isSelected}>
            {subject}
          </button>
          {worktrees
            .filter(({ head }) => head === commit.id)
            .map(entry => (
              <GitWorktreeChip key={entry.path} entry={entry} />
            ))}
        </span>
        <small className="commit-author" title={commit.authorEmail}>
          {commit.authorName || t('files.graph.unknownAuthor')}
        </small>
        {/* Unlike toISOString, this does not throw at a time beyond the calendar. */}
        <time dateTime={authoredAt(commit).toJSON()} title={formatDateTime(authoredAt(commit))}>
          {formatRelativeTime(Number(commit.authoredAtUnixSeconds))}
        </time>
        <code>{shortId(commit.id)}</code>
      </li>
    )
  },
)

export function CommitDetails({ commit, onClose }: { commit: GitCommit; onClose: () => void }) {
  const { t } = useTranslator()
  const { id, subject, authorName, parentIds } = commit
  // Empty for a commit without parents, which leaves the whole span out below.
  const ids = parentIds.map(shortId).join(', ')

  return (
    <aside className="commit-details" aria-label={t('files.graph.details')}>
      <strong>{inPieces(subject || t('files.graph.noMessage'))}</strong>
      <IconButton label={t('files.graph.closeDetails')} onClick={onClose}>
        <X />
      </IconButton>
      <p>{`${authorName || t('files.graph.unknownAuthor')} · ${formatDateTime(authoredAt(commit))}`}</p>
      <p>
        <code>{id}</code>
        {ids && <span>{t('files.graph.parents', { count: parentIds.length, ids })}</span>}
      </p>
    </aside>
  )
}

/**
 * The record counts seconds and Date counts milliseconds: 1700000000 becomes 1700000000000.
 */
function authoredAt({ authoredAtUnixSeconds }: GitCommit): Date {
  return new Date(Number(authoredAtUnixSeconds) * 1000)
}

/**
 * For showing only, as two commits may share their first 8 characters. Selection and keys use the
 * full id.
 */
function shortId(id: string): string {
  return id.slice(0, 8)
}
