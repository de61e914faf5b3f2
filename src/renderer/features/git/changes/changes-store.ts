import { setBoundedLru } from '../../../../domain/collections'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { GitDiffListing } from '../../../../domain/git/git-records'
import { shareReadsOf } from '../../../../domain/share-reads'
import { t } from '../../../../locales/i18n'
import { diffBasePath } from '../../../model/folders/repository'
import { featureStore } from '../../../model/state/feature-store'
import { viewScope, workspaceIn } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell, useShell } from '../../../model/state/shell-store'

const FILE_SIDEBAR_DIFF_CACHE_SIZE = 16

interface ChangesState {
  /** The last answer for each `changesKey`, so that a late one never shows for another worktree. */
  answers: ReadonlyMap<string, ChangesAnswer>
  /** The key of each read that runs. */
  reading: readonly { key: string }[]
  search: string
  expandedSubmodules: ReadonlySet<string>
  isUntrackedOpen: boolean
}

type ChangesAnswer = { listing: GitDiffListing; error?: never } | { listing?: never; error: string }

export const changes = featureStore<ChangesState>(() => ({
  answers: new Map(),
  reading: [],
  search: '',
  expandedSubmodules: new Set(),
  isUntrackedOpen: false,
}))

/** Names the worktree that the sidebar looks into. */
export function changesKey(state: ShellState): string | null {
  const path = diffBasePath(state)
  return path && `${viewScope(state)}\0${path}`
}

export function useChanges(): ChangesAnswer | undefined {
  const key = useShell(changesKey)
  return changes.use(({ answers }) => (key ? answers.get(key) : undefined))
}

export function useIsReadingChanges(): boolean {
  const key = useShell(changesKey)
  return changes.use(({ reading }) => reading.some(read => read.key === key))
}

/** What is listed stays until the answer is there: a row must not vanish under the click that focuses the window. */
export async function readChanges(): Promise<void> {
  const state = shell.getState()
  const key = changesKey(state)
  if (!key || state.connectionState !== 'connected') return
  const read = { key }
  changes.setState(({ reading }) => ({ reading: [...reading, read] }))
  const answer = await askForChanges(key)
  changes.setState(({ answers, reading }) => ({
    // An answer that comes after all has been forgotten would be taken for news much later.
    answers: reading.includes(read)
      ? setBoundedLru(answers, key, answer, FILE_SIDEBAR_DIFF_CACHE_SIZE)
      : answers,
    reading: reading.filter(other => other !== read),
  }))
}

export function refreshChanges(): Promise<void> {
  const shownKey = changesKey(shell.getState())
  changes.setState(({ answers }) => ({ answers: new Map([...answers].filter(([key]) => key === shownKey)) }))
  return readChanges()
}

export function forgetChanges(): void {
  changes.setState(changes.getInitialState())
}

const askForChanges = shareReadsOf(async (key): Promise<ChangesAnswer> => {
  const [scope = '', path = ''] = key.split('\0')
  // It may have waited for an earlier read while the window has turned to another machine.
  const workspace = workspaceIn(shell.getState(), scope)
  if (!workspace) return { error: t('main.machines.left') }
  try {
    return { listing: await quilfen.listGitDiffs(workspace.id, path) }
  } catch (failure) {
    return { error: gitErrorMessage(failure) }
  }
})

function gitErrorMessage(failure: unknown): string {
  const message = shownErrorMessage(failure)
  return /not a git repository/i.test(message) ? t('files.sidebar.notRepository') : message
}
