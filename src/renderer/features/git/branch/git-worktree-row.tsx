/*
 * Draws one worktree as a button with its totals and, when expanded, the files changed in it. The
 * totals come from the files that were read or, until then, from the counts in the worktree entry.
 * They also decide whether the row can be opened. The row keeps no state: its parent says what was
 * read and whether it is expanded, and hears of clicks.
 */
import { ChevronDown, ChevronRight, GitBranch } from 'lucide-react'
import type { GitDiffEntry, GitWorktreeEntry } from '../../../../domain/git/git-records'
import { type GitChangeTotals, gitDiffMarker, splitGitPath } from '../../../../domain/git/git-status'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { useTranslator } from '../../../kit/localization/use-translator'
import { LineCounts } from '../line-counts'

const GIT_STATUS_FILE_LIMIT = 12

/**
 * Where a worktree's read stands. The row gets undefined if none has been started since the last
 * refresh.
 */
export type WorktreeDiffs =
  | { phase: 'loading' }
  | { phase: 'ready'; entries: readonly GitDiffEntry[]; totals: GitChangeTotals }
  | { phase: 'failed'; message: string }

interface GitWorktreeRowProps {
  entry: GitWorktreeEntry
  /** The entry's counts are true. */
  hasSummary: boolean
  current: boolean
  diffs: WorktreeDiffs | undefined
  expanded: boolean
  onToggle: () => void
}

export function GitWorktreeRow({
  entry,
  hasSummary,
  current,
  diffs,
  expanded,
  onToggle,
}: GitWorktreeRowProps) {
  const { t } = useTranslator()
  const hasFailed = diffs?.phase === 'failed'
  // The entry's counts are used only if the listing was counted and the read has not failed. A
  // failed row thus shows that it is unavailable, not numbers that its message would contradict.
  const summary = hasSummary && !hasFailed ? { ...entry, files: entry.changedFiles } : undefined
  // Files that were read win over the entry's counts. While they load the counts stay: with 3
  // changed files counted, the row shows 3 and can already be opened.
  const totals = diffs?.phase === 'ready' ? diffs.totals : summary
  // A failed row opens to show its message. One with 0 files, or with no totals yet, has nothing
  // to open.
  const canExpand = hasFailed || (totals?.files ?? 0) > 0

  return (
    <>
      <button
        type="button"
        className="row git-worktree-row"
        title={entry.path}
        disabled={!canExpand}
        aria-expanded={canExpand ? expanded : undefined}
        onClick={onToggle}
      >
        {expanded ? <ChevronDown /> : <ChevronRight />}
        <GitBranch />
        <span>{entry.branch || t('files.git.detached')}</span>
        {(current || entry.isMain) && (
          <small>{t(current ? 'files.git.current' : 'files.git.mainWorktree')}</small>
        )}
        <small className="git-totals">
          {totals ? <GitTotals {...totals} /> : t(hasFailed ? 'files.git.unavailable' : 'files.git.reading')}
        </small>
      </button>
      {expanded && diffs && <ChangedFiles diffs={diffs} />}
    </>
  )
}

function GitTotals({ files, additions, deletions }: GitChangeTotals) {
  const { t } = useTranslator()
  if (files === 0) return t('files.git.clean')

  return (
    <>
      {t('files.git.fileCount', { count: files })} <LineCounts additions={additions} deletions={deletions} />
    </>
  )
}

function ChangedFiles({ diffs }: { diffs: WorktreeDiffs }) {
  const { t } = useTranslator()
  if (diffs.phase !== 'ready') {
    return (
      <p className="git-files-note">
        {diffs.phase === 'failed' ? diffs.message : t('files.git.readingChanges')}
      </p>
    )
  }
  // The rest is taken from the totals: 15 files give 12 rows and a note of 3 more, while 12 or
  // fewer give no note.
  const count = diffs.totals.files - GIT_STATUS_FILE_LIMIT

  return (
    <>
      {diffs.entries.slice(0, GIT_STATUS_FILE_LIMIT).map(diff => (
        <ChangedFile key={diff.path} {...diff} />
      ))}
      {count > 0 && <p className="git-files-note">{t('files.git.moreFiles', { count })}</p>}
    </>
  )
}

/**
 * Line counts are drawn for modified files only; with any other status the letter has to do. The
 * tooltip keeps the path as it came, while the visible text has its unseen characters shown.
 */
function ChangedFile({ path, status, additions, deletions }: GitDiffEntry) {
  const { t } = useTranslator()
  const { letter, labelKey } = gitDiffMarker(status)
  const { directory, name } = splitGitPath(withUnseenShown(path))

  return (
    <p className="git-file" title={path}>
      <abbr data-status={status} title={t(labelKey)}>
        {letter}
      </abbr>
      <span>{name}</span>
      <small>{directory}</small>
      {status === 'modified' && <LineCounts additions={additions} deletions={deletions} />}
    </p>
  )
}
