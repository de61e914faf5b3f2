/*
 * Lists the worktrees of a repository in a popover and reads the changed files of those that are
 * expanded. It begins with the listing the shell store holds, then a refresh on mounting asks for
 * a counted one. What each worktree answered is kept in a map by path, which the rows draw from
 * and which each refresh empties.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { toggleSetMember } from '../../../../domain/collections'
import { shownErrorMessage } from '../../../../domain/error-message'
import { shownName } from '../../../../domain/files/shown-name'
import { listingTotals, orderGitWorktrees, sortGitDiffs } from '../../../../domain/git/git-status'
import { displayOrigin } from '../../../../domain/workspaces/workspace-preview'
import { useTranslator } from '../../../kit/localization/use-translator'
import { RefreshButton } from '../../../kit/look/refresh-button'
import { AnchoredPopover } from '../../../kit/popups/anchored-popover'
import { worktrees } from '../../../model/folders/repository'
import { shell } from '../../../model/state/shell-store'
import { GitWorktreeRow, type WorktreeDiffs } from './git-worktree-row'
import './git-worktree-changes-popover.css'

interface PopoverProps {
  anchor: DOMRect
  workspaceId: string
  currentPath: string
  onClose: () => void
}

/** What has changed in each worktree of the repository, read anew at each opening. */
export function GitWorktreeChangesPopover({ anchor, workspaceId, currentPath, onClose }: PopoverProps) {
  const { t } = useTranslator()
  const [listing, setListing] = useState(() => worktrees(shell.getState()))
  const [diffs, setDiffs] = useState<ReadonlyMap<string, WorktreeDiffs>>(new Map())
  // The current worktree starts out expanded, so the first refresh reads its files without a
  // click.
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set([currentPath]))
  // True from the first render, since the effect below starts a refresh as soon as the popover is
  // mounted.
  const [refreshing, setRefreshing] = useState(true)

  const load = async (path: string) => {
    // Several loads run at the same time. Each copies the newest map, not the one it started with,
    // so none drops another's state.
    const keep = (state: WorktreeDiffs) => setDiffs(known => new Map(known).set(path, state))
    keep({ phase: 'loading' })
    keep(await readDiffs(workspaceId, path))
  }
  const loadSummary = async () => {
    const counted = await quilfen.listGitWorktrees(workspaceId, true)
    setListing(counted)
    // With counts at hand, a collapsed row needs no read until it is opened. Without them each
    // collapsed worktree is read here, and refresh reads the expanded ones.
    if (counted.hasChangeSummary) return
    // Some worktree could not be counted. Each then answers for itself.
    await Promise.all(counted.entries.filter(({ path }) => !expanded.has(path)).map(({ path }) => load(path)))
  }
  const refresh = async () => {
    setRefreshing(true)
    setDiffs(new Map())
    // After a failure the former listing stays.
    await Promise.allSettled([loadSummary(), ...[...expanded].map(load)])
    // This is reached even if the listing fails, because allSettled does not reject. Otherwise the
    // button would stay busy.
    setRefreshing(false)
  }
  const toggle = (path: string) => {
    setExpanded(toggleSetMember(expanded, path))
    // Here expanded is still the set from before the click, so this asks whether the row is being
    // opened. Closing and opening it again reuses the state in the map.
    if (!expanded.has(path) && !diffs.has(path)) void load(path)
  }
  const open = useEffectEvent(refresh)
  // Void drops the promise, which React would otherwise take for a cleanup function.
  useEffect(() => void open(), [])

  return (
    <AnchoredPopover
      anchor={anchor}
      width={480}
      label={t('files.git.changes')}
      className="git-changes"
      onClose={onClose}
    >
      <header>
        <strong>{shownName(listing?.repositoryName ?? '')}</strong>
        <small>{displayOrigin(listing?.originUrl ?? '')}</small>
        <RefreshButton label={t('common.actions.refresh')} refreshing={refreshing} onRefresh={refresh} />
      </header>
      {listing &&
        orderGitWorktrees(listing.entries, currentPath).map(entry => (
          <GitWorktreeRow
            key={entry.path}
            entry={entry}
            hasSummary={listing.hasChangeSummary}
            current={entry.path === currentPath}
            diffs={
              entry.prunableReason
                ? { phase: 'failed', message: entry.prunableReason }
                : diffs.get(entry.path)
            }
            expanded={expanded.has(entry.path)}
            onToggle={() => toggle(entry.path)}
          />
        ))}
    </AnchoredPopover>
  )
}

/**
 * Turns a failure into a state of its own instead of rejecting, so load can replace the loading
 * state in either case.
 */
async function readDiffs(workspaceId: string, path: string): Promise<WorktreeDiffs> {
  try {
    const listing = await quilfen.listGitDiffs(workspaceId, path)
    return { phase: 'ready', entries: sortGitDiffs(listing.entries), totals: listingTotals(listing) }
  } catch (failure) {
    return { phase: 'failed', message: shownErrorMessage(failure) }
  }
}
