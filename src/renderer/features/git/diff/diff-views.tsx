/*
 * Keeps the opened diffs of each workspace scope and offers them as a covering view with a single
 * tab. Opening a file reads it through the service, compares it, and stores and shows the result
 * only if the user has not moved on. The diff in front is read anew after Git commands, when it
 * may be outdated, and when it returns to the front. Stored diffs are replaced and not altered, so
 * comparing objects tells whether a slow read still concerns the one in front.
 */
import { FileDiff } from 'lucide-react'
import { lazy } from 'react'
import { asOne } from '../../../../domain/as-one'
import { setBoundedLru } from '../../../../domain/collections'
import { shownName } from '../../../../domain/files/shown-name'
import type { GitFileDiff } from '../../../../domain/git/git-records'
import { isOnNeitherSideError } from '../../../../domain/service/service-failures'
import { shareReadsOf } from '../../../../domain/share-reads'
import { t } from '../../../../locales/i18n'
import { whenOutdated } from '../../../model/events/when-outdated'
import { diffBasePath } from '../../../model/folders/repository'
import { coveringKey, showCoveringView } from '../../../model/selection/front-view'
import { watchPresses } from '../../../model/selection/leaf-keyboard'
import { answerAfterTyping } from '../../../model/selection/typing-pause'
import { featureStore } from '../../../model/state/feature-store'
import { isScopeClosed, viewScope } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell, useShell } from '../../../model/state/shell-store'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast } from '../../../model/toasts/show-toast'
import type { CoveringKind } from '../../../model/views/view-kinds'
import { afterGitCommands } from '../load-repository'
import { compareFile, type OpenDiff } from './compare-file'

/** A diff may hold megabytes. */
const MOST_KEPT_DIFFS = 16

/** A workspace has one tab for diffs. The others are kept, so that closing one can lead back to the one before. */
interface OpenDiffs {
  byKey: ReadonlyMap<string, OpenDiff>
  /**
   * Null once the tab is closed, even while other diffs are kept.
   */
  tabKey: string | null
}

const DIFF_PREFIX = 'diff:'
/**
 * One shared object, so that a scope without diffs gives the same value at each read.
 */
const NO_DIFFS: OpenDiffs = { byKey: new Map(), tabKey: null }
const diffs = featureStore(() => ({ byScope: new Map<string, OpenDiffs>() }))
/**
 * The view's module is loaded when a diff is first drawn. React expects a default export, hence
 * the wrapping.
 */
const DiffView = lazy(async () => ({ default: (await import('./diff-view')).DiffView }))
/**
 * One for all workspaces, as only the newest opening may show its diff. The first controller
 * belongs to no opening and merely gives the first one something to abort.
 */
let latestOpening = new AbortController()
/** Their readers know it. */
const unreadable = new WeakSet<OpenDiff>()

export const DIFF_VIEWS: CoveringKind = {
  kind: 'diff',
  store: diffs,
  tabs: state => [openDiffs(state).tabKey].filter(key => key !== null),
  // Asks for any kept diff, not just that of the tab; otherwise closing one could not lead back to
  // an earlier one.
  canShow: (state, key) => openDiffs(state).byKey.has(key),
  View({ viewKey }) {
    // The diff may have been closed or pushed out by newer ones, and then nothing is drawn.
    const diff = useShell(state => openDiffs(state).byKey.get(viewKey))
    return diff && <DiffView {...diff} />
  },
  Icon: FileDiff,
  title: (_, key) => t('app.toolbar.diffTab', { name: shownName(key) }),
  closeLabel: () => t('app.toolbar.closeDiff'),
  close: closeDiff,
}

/** Reads a changed file of the inspected worktree anew, and shows it. */
export async function openWorktreeDiff(path: string): Promise<void> {
  const state = shell.getState()
  // Fixed before the first wait, so the diff is stored under the worktree it was read from even if
  // another is chosen meanwhile.
  const worktreePath = diffBasePath(state)
  if (!state.selectedWorkspaceId || !worktreePath) return
  latestOpening.abort()
  latestOpening = new AbortController()
  const { signal } = latestOpening
  // Both remember what is shown now. A diff needs the same view to appear, while a failure is told
  // as long as the workspace is the same.
  const [isSameWorkspace, isSameView] = [stillShown('workspace'), stillShown('view')]
  const isAwaited = watchPresses()
  try {
    const opened = quilfen.openGitDiff(state.selectedWorkspaceId, worktreePath, path)
    // The diff kept so far goes into the comparison along with the new contents.
    const before = openDiffs(state).byKey.get(diffKey(worktreePath, path))
    const file = await answerAfterTyping(opened.then(diff => compareFile(diff, before, signal)))
    // A newer opening, another view or a press elsewhere each drops the result, which is then not
    // even stored.
    if (signal.aborted || !isSameView() || !isAwaited()) return
    // Has to come before the view is shown, because the view can only be shown for a key that is
    // already stored.
    keepDiff({ ...file, worktreePath })
    showCoveringView(diffKey(worktreePath, path))
  } catch (failure) {
    if (!signal.aborted && isSameWorkspace()) showErrorToast(t('app.errors.openDiff'), failure)
  }
}

/** Reads the diff in front anew whenever its file may have changed, and gives it the tab. */
export function keepFrontDiff(): () => void {
  /** Their files may have changed since, and nobody has looked. */
  const left = new WeakSet<OpenDiff>()
  return asOne(
    shell.subscribe(frontDiff, (diff, before) => {
      // Marks the diff that goes out of front, so that it is read anew when it comes back.
      if (before) left.add(before)
      if (!diff) return
      // The diff now in front may be an older one, reached by closing another, and the tab has to
      // follow it.
      changeDiffs(open => ({ ...open, tabKey: diffKey(diff.worktreePath, diff.path) }))
      // The kept contents show at once and are replaced if the new read differs. A diff just
      // opened is not marked, so it is not read twice.
      if (left.has(diff)) void readFrontDiff()
    }),
    afterGitCommands(readFrontDiff),
    whenOutdated(readFrontDiff),
  )
}

export function readFrontDiff(): Promise<void> {
  // The scope is settled when the read is asked for; the read itself compares it with the current
  // one before it starts.
  return readFrontDiffIn(viewScope(shell.getState()))
}

const readFrontDiffIn = shareReadsOf(async scope => {
  const state = shell.getState()
  const diff = frontDiff(state)
  // It may have waited for an earlier read while the window has turned to another workspace.
  if (!diff || !state.selectedWorkspaceId || viewScope(state) !== scope) return
  // Compares the object and not the key: if an opening has replaced the diff of the same file
  // meanwhile, this read is the older one and must not overwrite it.
  const isStillInFront = () => frontDiff(shell.getState()) === diff
  try {
    const file = await compareFile(await readAgain(state.selectedWorkspaceId, diff), diff)
    // Getting the same object back means there is nothing new, and storing it would only redraw
    // the view.
    if (file !== diff && isStillInFront()) keepDiff({ ...file, worktreePath: diff.worktreePath })
  } catch (failure) {
    // Its worktree may have gone, and it is read anew at each focus of the window.
    if (!isStillInFront() || unreadable.has(diff)) return
    // The failure is told once for this diff. After a successful read that changes it, another
    // object takes its place, and a failure of that one is told again.
    unreadable.add(diff)
    showErrorToast(t('app.errors.openDiff'), failure)
  }
})

async function readAgain(workspaceId: string, diff: OpenDiff): Promise<GitFileDiff> {
  const { worktreePath, path } = diff
  try {
    return await quilfen.openGitDiff(workspaceId, worktreePath, path)
  } catch (failure) {
    // A file may end up on neither side, for instance a new one that has been deleted again. That
    // counts as a diff of two empty contents, not as a failure; other failures are passed on.
    if (!isOnNeitherSideError(failure)) throw failure
    const nothing = new Uint8Array()
    // The rest comes from the earlier diff, so whatever described its former contents is reset,
    // including the kind that would set its status.
    return { ...diff, oldContent: nothing, newContent: nothing, binary: false, tooLarge: false, newKind: '' }
  }
}

/** Of the inspected worktree. */
export function frontDiffPath(state: ShellState): string | null {
  // The diff in front may belong to another worktree than the inspected one, and then its path
  // must not be taken for a file of this one.
  const diff = frontDiff(state)
  return diff && diff.worktreePath === diffBasePath(state) ? diff.path : null
}

function frontDiff(state: ShellState): OpenDiff | undefined {
  // Without a connection no diff counts as in front, so none is read anew.
  const isConnected = state.connectionState === 'connected'
  return isConnected ? openDiffs(state).byKey.get(coveringKey(state) ?? '') : undefined
}

/** Neither path holds a double slash. */
function diffKey(worktreePath: string, path: string): string {
  // The double slash keeps the parts apart: '/a' with 'b/c' and '/a/b' with 'c' would both give
  // '/a/b/c' with a single one.
  return `${DIFF_PREFIX}${worktreePath}//${path}`
}

function keepDiff(diff: OpenDiff): void {
  const key = diffKey(diff.worktreePath, diff.path)
  // Storing and giving the tab happen in one update, so the tab's key has its diff from the start.
  // Beyond 16 diffs an old one gives way.
  changeDiffs(({ byKey }) => ({ byKey: setBoundedLru(byKey, key, diff, MOST_KEPT_DIFFS), tabKey: key }))
}

/**
 * Other diffs stay. The tab is empty until one of them comes to the front and takes it.
 */
function closeDiff(closedKey: string): void {
  changeDiffs(({ byKey }) => ({
    byKey: new Map([...byKey].filter(([key]) => key !== closedKey)),
    tabKey: null,
  }))
}

function openDiffs(state: ShellState): OpenDiffs {
  return diffs.getState().byScope.get(viewScope(state)) ?? NO_DIFFS
}

function changeDiffs(change: (open: OpenDiffs) => OpenDiffs): void {
  const state = shell.getState()
  diffs.setState(({ byScope }) => {
    // Whichever workspace changes its diffs, those of closed scopes go at the same time, so
    // nothing has to listen for the closing itself.
    const kept = [...byScope].filter(([scope]) => !isScopeClosed(state, scope))
    // The change applies to the scope shown now, so callers must first make sure that their diff
    // belongs to it.
    return { byScope: new Map(kept).set(viewScope(state), change(openDiffs(state))) }
  })
}
