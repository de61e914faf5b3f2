/*
 * Brings documents back for the shown scope in two stages, driven by one subscription to the shell
 * store: first unsaved text through `recoverDocuments`, then what the stored layout names. Both
 * stages write to the documents store, where `recoveredScopes` marks the end of the first and
 * `restoredLayouts` the end of the second, with the revision and paths that were applied. A newer
 * layout is compared with those paths, which tells a document that was closed elsewhere from one
 * that was opened here. Since both stages wait for other work, they take a check that tells after
 * the wait whether their result is still wanted.
 */
import { shallow } from 'zustand/vanilla/shallow'
import { joinDocuments, type OpenDocument } from '../../../domain/files/open-documents'
import { documentLeafId } from '../../../domain/workbench/layout'
import { t } from '../../../locales/i18n'
import { coveringKey } from '../../model/selection/front-view'
import { leaveClosedElsewhere } from '../../model/selection/leaf-keyboard'
import { showUnasked } from '../../model/selection/show-unasked'
import { showLeaf } from '../../model/selection/workbench-groups'
import { isSnapshotCurrent, viewScope } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast, showToast } from '../../model/toasts/show-toast'
import { storedWorkbench } from '../../model/workbench/page-workbench'
import {
  activeDocumentPath,
  awaitDocuments,
  documentAt,
  documents,
  documentsIn,
  shownDocuments,
  withDocuments,
} from './documents-store'
import { recoverDocuments } from './recover-documents'
import { adoptEntry } from './recovery-journal'
import { reopenLayoutDocuments } from './reopen-layout-documents'
import { isFileMissing } from './unread-file'

/** Until then the page must not store the layout: it would lack documents, for every computer. */
export function areDocumentsRestored(state: ShellState): boolean {
  const restored = documents.getState().restoredLayouts.get(viewScope(state))
  // With revision 7 applied here, a `revisionOfOthers` of 7 or less counts as restored, while 8
  // makes this false until another restore has finished.
  return restored !== undefined && restored.revision >= storedWorkbench(state).revisionOfOthers
}

/** Opens in the shown workspace what a crash has left unsaved, and then what its shared layout names, now and later. */
export function keepDocumentsRestored(): () => void {
  let newestRun = 0
  // The last selected value is true once the layout is restored, and the number of unsaved
  // documents until then. Saving one of two turns 2 into 1, which counts as a change and starts
  // another attempt.
  const stopRestoring = shell.subscribe(
    state => [
      isSnapshotCurrent(state),
      viewScope(state),
      isRecovered(state),
      storedWorkbench(state).revision,
      // One that was closed elsewhere holds the layout up until it is saved or closed here.
      areDocumentsRestored(state) || shownDocuments(state).filter(({ dirty }) => dirty).length,
    ],
    () => {
      const state = shell.getState()
      // Counted before the snapshot is checked, so that a run under way loses its claim even when
      // no new one can start.
      const run = ++newestRun
      // The first stage adds the scope to `recoveredScopes`, which the selector reads through
      // `isRecovered`. Its success thus calls this listener again, now for the second stage.
      const restore = isRecovered(state) ? restoreWorkbenchDocuments : restoreUnsavedDocuments
      if (isSnapshotCurrent(state)) void restore(state, () => run === newestRun)
    },
    { equalityFn: shallow, fireImmediately: true },
  )
  const stopFollowing = shell.subscribe(
    state => state.snapshot?.workspaces.map(({ id }) => id) ?? [],
    (ids, before) => {
      // Going from workspaces a and b to a and c counts, since b is gone. Going from a to a and b
      // does not.
      if (before.some(id => !ids.includes(id))) void showLeftDocuments()
    },
    { equalityFn: shallow },
  )
  return () => {
    stopRestoring()
    stopFollowing()
  }
}

/** Brings unsaved text here whose workspace or window has gone meanwhile. */
export async function showLeftDocuments(): Promise<void> {
  const state = shell.getState()
  // Before the first recovery there is nothing to do here, because `restoreUnsavedDocuments` takes
  // the same documents then.
  if (!isSnapshotCurrent(state) || !isRecovered(state)) return
  const isStillShown = stillShown('workspace')
  try {
    await takeUnsavedDocuments(state, isStillShown)
  } catch (failure) {
    if (isStillShown()) showErrorToast(t('app.errors.restoreUnsaved'), failure)
  }
}

/** Says that an unsaved document, which was closed elsewhere, holds the layout up. */
export function tellUnsynced(): void {
  const state = shell.getState()
  const paths = storedPaths(state)
  const isHolding = ({ dirty, file }: OpenDocument) => dirty && !paths.includes(file.logicalPath)
  if (areDocumentsRestored(state) || !shownDocuments(state).some(isHolding)) return
  showToast({
    tone: 'warning',
    title: t('app.workbench.notSynced'),
    detail: t('app.workbench.notSyncedDetail'),
  })
}

function isRecovered(state: ShellState): boolean {
  return documents.getState().recoveredScopes.has(viewScope(state))
}

async function restoreUnsavedDocuments(state: ShellState, isWanted: () => boolean): Promise<void> {
  const scope = viewScope(state)
  // After a success the awaited paths stay, because the second stage follows and empties the list
  // itself. After a failure no second stage comes, so they are withdrawn below.
  awaitDocuments(scope, storedPaths(state))
  try {
    await takeUnsavedDocuments(state, isWanted)
  } catch (failure) {
    // A run that was overtaken leaves the awaited paths alone, as they may belong to the newer run
    // by now.
    if (!isWanted()) return
    awaitDocuments(scope, [])
    showErrorToast(t('app.errors.restoreUnsaved'), failure)
  }
}

async function takeUnsavedDocuments(state: ShellState, isWanted: () => boolean): Promise<void> {
  const scope = viewScope(state)
  const recovered = await recoverDocuments(state)
  if (!isWanted()) return
  for (const document of recovered) adoptEntry(scope, document)
  // The documents are read after the wait, so what was opened meanwhile is joined and not lost.
  // They go in with the mark in one update: no subscriber sees the scope as recovered without
  // them.
  documents.setState(({ recoveredScopes }) => ({
    ...withDocuments(scope, joinDocuments(documentsIn(scope), recovered)),
    recoveredScopes: new Set(recoveredScopes).add(scope),
  }))
  const first = recovered.find(({ dirty }) => dirty)
  if (first) void bringInFront(documentLeafId(first.file.logicalPath))
}

/** Takes the place neither of what the user has opened meanwhile nor of a terminal in the middle of a line. */
async function bringInFront(leafId: string): Promise<void> {
  const isStillShown = stillShown('workspace')
  await showUnasked(null, () => {
    // The state is read when the callback runs, not when showing was requested, so a document that
    // has become active by then keeps its place.
    const state = shell.getState()
    if (isStillShown() && activeDocumentPath(state) === null && coveringKey(state) === null) showLeaf(leafId)
  })
}

async function restoreWorkbenchDocuments(state: ShellState, isWanted: () => boolean): Promise<void> {
  const scope = viewScope(state)
  const { revision } = storedWorkbench(state)
  const paths = storedPaths(state)
  // Records the revision read at the start, not the current one. If a newer layout has arrived
  // during the wait, `areDocumentsRestored` can still tell that it has not been applied.
  const finish = (open: readonly OpenDocument[]) =>
    documents.setState(({ restoredLayouts, awaitedPaths }) => ({
      ...withDocuments(scope, open),
      awaitedPaths: new Map(awaitedPaths).set(scope, []),
      restoredLayouts: new Map(restoredLayouts).set(scope, { revision, paths }),
    }))
  // Nothing has to be opened or closed here, but the paths are noted as the base for the next
  // comparison.
  if (areDocumentsRestored(state)) return finish(documentsIn(scope))

  // What has been opened here since the earlier layout is missing from this one, too, and stays.
  const earlierPaths = documents.getState().restoredLayouts.get(scope)?.paths ?? []
  // If the earlier layout named a and b, and this one names a and c, an open b counts as closed.
  // An open d, named by neither, does not.
  const isClosed = ({ file }: OpenDocument) =>
    earlierPaths.includes(file.logicalPath) && !paths.includes(file.logicalPath)
  const unsavedPaths = documentsIn(scope)
    .filter(document => document.dirty && isClosed(document))
    .map(({ file }) => file.logicalPath)
  if (unsavedPaths.length > 0) {
    tellUnsynced()
    awaitDocuments(scope, [])
    // Whoever works in one keeps it: it counts as opened here, and goes back into the layout when it is saved.
    documents.setState(({ restoredLayouts }) => {
      // The entry exists, since `isClosed` needs an earlier path to be true. Without these paths
      // the next run no longer sees the documents as closed, and the unchanged revision keeps the
      // layout unrestored until such a run finishes.
      const earlier = restoredLayouts.get(scope)!
      const kept = earlier.paths.filter(path => !unsavedPaths.includes(path))
      return { restoredLayouts: new Map(restoredLayouts).set(scope, { ...earlier, paths: kept }) }
    })
    return
  }
  awaitDocuments(scope, paths)
  try {
    const { opened, missingPaths: items } = await reopenLayoutDocuments(
      paths,
      documentsIn(scope),
      path => quilfen.openFile(path),
      isFileMissing,
    )
    if (!isWanted()) return
    for (const { file } of documentsIn(scope).filter(isClosed))
      leaveClosedElsewhere(documentLeafId(file.logicalPath))
    // The open documents are read again after the wait. One that the user has opened meanwhile
    // stays as it is, and its freshly opened double is dropped from `added`.
    const staying = documentsIn(scope).filter(document => !isClosed(document))
    const added = opened.filter(({ file }) => !documentAt({ scope, path: file.logicalPath }))
    finish([...staying, ...added])
    // Missing files do not fail the restore: the layout already counts as applied, and the notice
    // lists them.
    if (items.length > 0) {
      showToast({ tone: 'warning', title: t('app.workbench.missingFiles', { count: items.length }), items })
    }
  } catch (failure) {
    if (!isWanted()) return
    awaitDocuments(scope, [])
    showErrorToast(t('app.errors.restoreFiles'), failure)
  }
}

function storedPaths(state: ShellState): string[] {
  // A missing layout gives an empty list, as does one without documents, because other items
  // flatten to nothing.
  const { layout } = storedWorkbench(state)
  return layout?.items.flatMap(item => (item.kind === 'document' ? item.path : [])) ?? []
}
