/*
 * Shows the branch of the inspected worktree as a button and opens the list of worktree changes
 * from it. The outer component takes workspace and worktree from the shell store, and the inner
 * one draws them once both are there. The popover's code is imported when it is first rendered.
 */
import { GitBranch } from 'lucide-react'
import { lazy } from 'react'
import type { GitWorktreeEntry } from '../../../../domain/git/git-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { PopoverButton } from '../../../kit/popups/popover-button'
import { inspectedWorktree } from '../../../model/folders/repository'
import { useShell } from '../../../model/state/shell-store'

const GitWorktreeChangesPopover = lazy(async () => ({
  default: (await import('./git-worktree-changes-popover')).GitWorktreeChangesPopover,
}))

/** Names the inspected worktree's branch in the status bar. Outside a repository it is not there. */
export function GitBranchButton() {
  const workspaceId = useShell(({ selectedWorkspaceId }) => selectedWorkspaceId)
  const worktree = useShell(inspectedWorktree)
  // The key makes a new button for another workspace, so no state held inside carries over to it.
  return (
    workspaceId &&
    worktree && <BranchButton key={workspaceId} workspaceId={workspaceId} worktree={worktree} />
  )
}

function BranchButton({ workspaceId, worktree }: { workspaceId: string; worktree: GitWorktreeEntry }) {
  const { t } = useTranslator()
  // An empty branch name, like a missing one, gives the label for a detached head.
  const branch = worktree.branch || t('files.git.detached')

  return (
    <PopoverButton
      className="git-branch-button"
      title={t('files.git.branchTitle', { branch })}
      popover={place => (
        <GitWorktreeChangesPopover {...place} workspaceId={workspaceId} currentPath={worktree.path} />
      )}
    >
      <GitBranch />
      <span>{branch}</span>
    </PopoverButton>
  )
}
