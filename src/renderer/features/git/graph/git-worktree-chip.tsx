/*
 * Shows a worktree as a button with its branch, marks the one being looked into, and selects its
 * worktree by path when pressed. One that has a reason to be pruned is disabled.
 */
import { Check, GitBranch } from 'lucide-react'
import type { GitWorktreeEntry } from '../../../../domain/git/git-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { inspectedWorktree, selectWorktree } from '../../../model/folders/repository'
import { useShell } from '../../../model/state/shell-store'

/** Makes its worktree the one that the window looks into. */
export function GitWorktreeChip({ entry }: { entry: GitWorktreeEntry }) {
  const { t } = useTranslator()
  // Compared by path, since each listing brings new entry objects.
  const isInspected = useShell(state => inspectedWorktree(state)?.path === entry.path)

  return (
    <button
      type="button"
      className="worktree-chip"
      title={entry.path}
      aria-current={isInspected}
      disabled={entry.prunableReason !== ''}
      onClick={click => {
        // In a commit row the click would otherwise reach the row, too, and toggle its selection.
        click.stopPropagation()
        selectWorktree(entry.path)
      }}
    >
      {isInspected ? <Check /> : <GitBranch />}
      <span>{entry.branch || t('files.git.detached')}</span>
      {entry.isMain && <small>{t('files.sidebar.worktree.main')}</small>}
    </button>
  )
}
