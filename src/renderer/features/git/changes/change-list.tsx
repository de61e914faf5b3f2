/*
 * Shows the changed files of the sidebar's worktree under a search field, in a tracked and an
 * untracked group. Reads put their answers into the changes store, and the components draw from
 * there, so the list does not wait on any read itself. A new worktree key starts a read, and so do
 * the events subscribed to while the list is mounted. The search text lives in the same store,
 * where field and groups share it.
 */
import { ChevronDown, ChevronRight, Search } from 'lucide-react'
import { type KeyboardEvent, useEffect, useMemo } from 'react'
import { asOne } from '../../../../domain/as-one'
import type { GitDiffListing } from '../../../../domain/git/git-records'
import { groupChanges } from '../../../../domain/git/git-status'
import { matchesAllWords } from '../../../../domain/matches-all-words'
import { moveInList } from '../../../kit/keys/move-in-list'
import { useTranslator } from '../../../kit/localization/use-translator'
import { whenOutdated } from '../../../model/events/when-outdated'
import { shell, useShell } from '../../../model/state/shell-store'
import { openWorktreeDiff } from '../diff/diff-views'
import { LineCounts } from '../line-counts'
import { afterGitCommands, refreshRepository } from '../load-repository'
import { changes, changesKey, readChanges, useChanges, useIsReadingChanges } from './changes-store'
import { DiffRows } from './diff-rows'
import './change-list.css'

/** What differs from the last commit in the worktree that the sidebar looks into. */
export function ChangeList() {
  const { t } = useTranslator()
  const key = useShell(changesKey)
  const hasWorkspace = useShell(({ selectedWorkspaceId }) => selectedWorkspaceId !== null)
  const answer = useChanges()
  const isReading = useIsReadingChanges()

  useEffect(() => {
    // There is no key without a worktree to look into, and then nothing is asked.
    if (key) void readChanges()
  }, [key])
  // The function that followChanges returns serves as the cleanup, so the subscriptions end with
  // the list.
  useEffect(followChanges, [])

  // The order of the cases matters. A listing comes before the question whether a read runs, so
  // rows stay during a new read. An error shows only when no read runs, so a retry replaces it
  // with the refreshing note. The key on the rows builds them anew for another worktree, which
  // also resets how many are drawn.
  return (
    <div className="sidebar-list">
      <SearchField listing={answer?.listing} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it has the keys of the buttons in it */}
      <div key={key} className="sidebar-list-rows change-list-rows" onKeyDown={moveInList}>
        {!hasWorkspace ? (
          <p className="empty-note">{t('files.sidebar.changes.selectWorkspace')}</p>
        ) : answer?.listing ? (
          <Groups listing={answer.listing} />
        ) : !key ? (
          <p className="empty-note">{t('files.sidebar.changes.none')}</p>
        ) : answer && !isReading ? (
          <p className="empty-note" role="alert">
            {answer.error}
          </p>
        ) : (
          <p className="empty-note appears-late">{t('files.sidebar.changes.refreshing')}</p>
        )}
      </div>
    </div>
  )
}

/** Reads again when the branch beside the list is, or the two would tell of different times. */
function followChanges(): () => void {
  const refresh = () => Promise.all([refreshRepository(), readChanges()])
  // The connection state is followed because readChanges does nothing unless connected: a key
  // chosen before the connection stands gets its read once it does.
  return asOne(
    shell.subscribe(state => state.connectionState, readChanges),
    afterGitCommands(readChanges),
    whenOutdated(refresh),
  )
}

function SearchField({ listing }: { listing: GitDiffListing | undefined }) {
  const { t } = useTranslator()
  const search = changes.use(state => state.search)
  const openFirst = (press: KeyboardEvent) => {
    // With nothing to complete, Tab is the keyboard's way to the rows.
    const isAsked = press.key === 'Enter' || (press.key === 'Tab' && !press.shiftKey && search.trim() !== '')
    // While an input method is composing, Enter confirms the characters and must not open a file.
    if (!isAsked || press.nativeEvent.isComposing) return
    // Submodules are passed over, since their rows unfold a nested repository and open no diff.
    const first = listing?.entries.find(
      ({ status, path }) => status !== 'submodule' && matchesAllWords(path, search),
    )
    // Without a match the key keeps its usual effect, so Tab still moves on.
    if (!first) return
    press.preventDefault()
    void openWorktreeDiff(first.path)
  }

  return (
    <div className="search-field">
      <Search />
      <input
        type="search"
        spellCheck={false}
        aria-label={t('files.sidebar.changes.search')}
        placeholder={t('files.sidebar.changes.search')}
        value={search}
        onChange={({ target }) => changes.setState({ search: target.value })}
        onKeyDown={openFirst}
      />
    </div>
  )
}

function Groups({ listing }: { listing: GitDiffListing }) {
  const { t } = useTranslator()
  const search = changes.use(state => state.search)
  const isUntrackedOpen = changes.use(state => state.isUntrackedOpen)
  // Grouping runs again only for a new listing or search, not when the untracked group is opened
  // or closed.
  const groups = useMemo(() => groupChanges(listing, search), [listing, search])
  const { matching, tracked, untracked, trackedTotals, untrackedCount } = groups
  // With a count of 0 this gives false, which React draws as nothing.
  const moreFiles = (count: number) =>
    count > 0 && <p className="empty-note">{t('files.git.moreFiles', { count })}</p>

  // The note on omitted files belongs here too, as a search cannot look into files that the
  // listing left out. With 5 tracked and 2 untracked omitted it tells of 7.
  if (matching.length === 0) {
    return (
      <>
        <p className="empty-note">{t(`files.sidebar.changes.${search.trim() ? 'noMatches' : 'none'}`)}</p>
        {moreFiles(listing.omittedTracked + listing.omittedUntracked)}
      </>
    )
  }

  // Both groups hand on all matching changes and not just their own, because a nested repository
  // looks for its files in that list. The untracked group mounts its rows only while open.
  return (
    <>
      {tracked.length > 0 && (
        <section className="diff-group">
          <p className="diff-summary">
            <LineCounts {...trackedTotals} />{' '}
            {t('files.sidebar.changes.fileCount', { count: trackedTotals.files })}
          </p>
          <h3>
            {t('files.sidebar.changes.tracked')} <small>{trackedTotals.files}</small>
          </h3>
          <DiffRows diffs={tracked} allDiffs={matching} depth={0} />
          {moreFiles(listing.omittedTracked)}
        </section>
      )}
      {untracked.length > 0 && (
        <section className="diff-group">
          <h3>
            <button
              type="button"
              className="row"
              aria-expanded={isUntrackedOpen}
              onClick={() => changes.setState({ isUntrackedOpen: !isUntrackedOpen })}
            >
              {isUntrackedOpen ? <ChevronDown /> : <ChevronRight />}
              {t('files.sidebar.changes.untracked')} <small>{untrackedCount}</small>
            </button>
          </h3>
          {isUntrackedOpen && <DiffRows diffs={untracked} allDiffs={matching} depth={0} />}
          {isUntrackedOpen && moreFiles(listing.omittedUntracked)}
        </section>
      )}
    </>
  )
}
