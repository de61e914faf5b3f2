/*
 * Shows the commit history as a list of rows with the lanes drawn in one SVG beside it, a toolbar
 * above and the selected commit's details below. Mounting starts a read of the repository, whose
 * answers arrive through the shell store and not as a result here. The commits become a layout
 * that both the rows and the lines use, so the two agree on order and number. The selection is the
 * only state kept here; rows set it, and the lines and the details follow it.
 */
import { ExternalLink, GitMerge, Info } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { shownName } from '../../../../domain/files/shown-name'
import { buildGraphLayout } from '../../../../domain/git/git-graph-layout'
import { gitOriginWebURL } from '../../../../domain/git/git-origin-url'
import { moveInList } from '../../../kit/keys/move-in-list'
import { useTranslator } from '../../../kit/localization/use-translator'
import { gitHistory, worktrees } from '../../../model/folders/repository'
import { openDocumentLink } from '../../../model/machines/open-machine-link'
import { useShell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { loadRepository } from '../load-repository'
import { CommitDetails, CommitRow } from './commit-row'
import { GitWorktreeChip } from './git-worktree-chip'
import { GIT_GRAPH_ROW_HEIGHT, GraphLines, graphWidth } from './graph-lines'
import '../git-view.css'
import './git-graph-view.css'

/** The latest commits of the workspace's repository, with each worktree at its head. */
export function GitGraphView() {
  const { t } = useTranslator()
  // Undefined as long as the store has no history for the workspace, which the view shows like an
  // empty one.
  const commits = useShell(state => gitHistory(state)?.commits)
  const entries = useShell(state => worktrees(state)?.entries) ?? []
  // An id and not the commit, because each read of the history brings new objects.
  const [selectedId, setSelectedId] = useState<string | null>(null)
  // The fallback stands inside the callback, so that a missing history does not count as a new
  // list at each render. The same layout also keeps the row objects the same, which the memoized
  // rows depend on.
  const layout = useMemo(() => buildGraphLayout(commits ?? []), [commits])
  // Undefined if a newer history no longer has the commit. The details then close and the lines
  // lose their highlight, without the id being reset. Rows compare this very object with their
  // own, so the layout has to carry the commits of this list and not copies.
  const selected = commits?.find(({ id }) => id === selectedId)
  // No event tells of the commits that agents make.
  useEffect(loadRepository, [])
  // Worktrees whose head has no row to put a chip on, such as one that stands on a commit older
  // than those that were read. Without a history, that is each of them.
  const outside = entries.filter(({ head }) => !commits?.some(({ id }) => id === head))

  // The row height goes to the stylesheet from the constant that GraphLines calculates with. If
  // the two differed, glyphs would drift away from their rows, farther with each row down.
  return (
    <section className="git-view git-graph">
      <GraphToolbar commitCount={layout.rows.length} />
      {outside.length > 0 && (
        <div className="graph-outside">
          {t('files.graph.outside')}
          {outside.map(entry => (
            <GitWorktreeChip key={entry.path} entry={entry} />
          ))}
        </div>
      )}
      {layout.rows.length === 0 && <p className="empty-note">{t('files.graph.empty')}</p>}
      <div
        className="graph-scroller"
        style={{ '--graph-width': `${graphWidth(layout)}px`, '--graph-row': `${GIT_GRAPH_ROW_HEIGHT}px` }}
      >
        <ol tabIndex={-1} aria-label={t('files.graph.title')} data-takes-keyboard onKeyDown={moveInList}>
          {layout.rows.map(row => (
            <CommitRow
              key={row.commit.id}
              row={row}
              worktrees={entries}
              isSelected={row.commit === selected}
              onSelect={setSelectedId}
            />
          ))}
        </ol>
        <GraphLines layout={layout} selectedId={selected?.id ?? null} />
      </div>
      {selected && <CommitDetails commit={selected} onClose={() => setSelectedId(null)} />}
    </section>
  )
}

/**
 * Takes the number of commits from the layout, but reads the name, the origin and the number of
 * worktrees from the store itself.
 */
function GraphToolbar({ commitCount }: { commitCount: number }) {
  const { t } = useTranslator()
  const listing = useShell(worktrees)
  // Without an address that a browser can open, the button is left out.
  const url = gitOriginWebURL(listing?.originUrl ?? '')
  // Opening the link is asynchronous, so its failure has to be caught at the promise to reach the
  // user as a toast.
  const showFailure = (failure: unknown) => showErrorToast(t('app.errors.openRepositoryPage'), failure)

  return (
    <header className="view-bar git-view-toolbar">
      <GitMerge />
      <span className="graph-name">{shownName(listing?.repositoryName ?? '') || t('files.graph.title')}</span>
      {url && (
        <button
          type="button"
          className="bar-button"
          title={t('files.graph.openOrigin', { url })}
          onClick={() => openDocumentLink(url).catch(showFailure)}
        >
          {t('files.graph.origin')}
          <ExternalLink />
        </button>
      )}
      <span className="graph-guide" title={t('files.graph.guideDetail')}>
        <Info />
        <span>{t('files.graph.guide')}</span>
      </span>
      <span className="graph-summary">
        {t('files.graph.summary', { commits: commitCount, worktrees: listing?.entries.length ?? 0 })}
      </span>
    </header>
  )
}
