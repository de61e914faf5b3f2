import { FileDiff } from 'lucide-react'
import { lazy } from 'react'
import { setBoundedLru } from '../../../../domain/collections'
import { shownName } from '../../../../domain/files/shown-name'
import { t } from '../../../../locales/i18n'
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
import { type ComparedFile, compareFile } from './compare-file'

/** A diff may hold megabytes. */
const MOST_KEPT_DIFFS = 16

export interface OpenDiff extends ComparedFile {
  /** The worktree that its path lies in. */
  worktreePath: string
}

/** A workspace has one tab for diffs. The others are kept, so that closing one can lead back to the one before. */
interface OpenDiffs {
  byKey: ReadonlyMap<string, OpenDiff>
  tabKey: string | null
}

const DIFF_PREFIX = 'diff:'
const NO_DIFFS: OpenDiffs = { byKey: new Map(), tabKey: null }
const diffs = featureStore(() => ({ byScope: new Map<string, OpenDiffs>() }))
const DiffView = lazy(async () => ({ default: (await import('./diff-view')).DiffView }))
let latestOpening = new AbortController()

export const DIFF_VIEWS: CoveringKind = {
  kind: 'diff',
  store: diffs,
  tabs: state => [openDiffs(state).tabKey].filter(key => key !== null),
  canShow: (state, key) => openDiffs(state).byKey.has(key),
  View({ viewKey }) {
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
  const worktreePath = diffBasePath(state)
  if (!state.selectedWorkspaceId || !worktreePath) return
  latestOpening.abort()
  latestOpening = new AbortController()
  const { signal } = latestOpening
  const [isSameWorkspace, isSameView] = [stillShown('workspace'), stillShown('view')]
  const isAwaited = watchPresses()
  try {
    const opened = quilfen.openGitDiff(state.selectedWorkspaceId, worktreePath, path)
    const file = await answerAfterTyping(opened.then(diff => compareFile(diff, signal)))
    if (signal.aborted || !isSameView() || !isAwaited()) return
    // Neither of the two holds a double slash.
    const key = `${DIFF_PREFIX}${worktreePath}//${path}`
    const diff = { ...file, worktreePath }
    changeDiffs(({ byKey }) => ({ byKey: setBoundedLru(byKey, key, diff, MOST_KEPT_DIFFS), tabKey: key }))
    showCoveringView(key)
  } catch (failure) {
    if (!signal.aborted && isSameWorkspace()) showErrorToast(t('app.errors.openDiff'), failure)
  }
}

/** Gives the tab to a diff that comes back in front. */
export function keepDiffTab(): () => void {
  return shell.subscribe(coveringKey, key => {
    if (key?.startsWith(DIFF_PREFIX))
      changeDiffs(open => (open.byKey.has(key) ? { ...open, tabKey: key } : open))
  })
}

/** Of the inspected worktree. */
export function frontDiffPath(state: ShellState): string | null {
  const diff = openDiffs(state).byKey.get(coveringKey(state) ?? '')
  return diff && diff.worktreePath === diffBasePath(state) ? diff.path : null
}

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
    const kept = [...byScope].filter(([scope]) => !isScopeClosed(state, scope))
    return { byScope: new Map(kept).set(viewScope(state), change(openDiffs(state))) }
  })
}
