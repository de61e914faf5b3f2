/*
 * Gathers what the agent in a pane has under review out of three stores, for terminals, browser
 * tabs and change reviews, into one list of entries with the same shape. Opening or disconnecting
 * an entry goes the other way: its kind picks the store or function that its id belongs to. The
 * stores keep the truth, and an entry is only a picture of the moment when the list was made.
 */
import { useMemo } from 'react'
import { isOfSamePane } from '../../../../domain/reviews/change-review'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { revealPane } from '../../../model/selection/select-terminals'
import { machineId } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell, useShell } from '../../../model/state/shell-store'
import {
  browserTabs,
  closedReviewBrowsers,
  disconnectReviewAgent,
  openBrowserTabs,
} from '../../browser/tabs/browser-tabs'
import { bringBrowserTabInFront } from '../../browser/tabs/open-browser-view'
import { reopenClosedBrowserReview } from '../browser/browser-reviews'
import { changeReviews, dropChangeReview, reopenChangeReview } from '../changes/change-reviews'
import { reopenTerminalReview } from '../terminals/reopen-terminal-review'
import { disconnectTerminalReview, terminalReviews } from '../terminals/terminal-reviews'

/** Something that the agent in a pane has under review, as the pane lists it. */
export interface ReviewConnection {
  id: string
  kind: 'terminal' | 'browser' | 'files'
  title: string
  detail: string
  open: boolean
}

/**
 * The list is read with getState inside the memo, so the values subscribed to here serve only to
 * render again and to renew the memo. Without one of them, a change in that store would leave an
 * old list on the screen.
 */
export function useReviewConnections(paneId: string): readonly ReviewConnection[] {
  const snapshot = useShell(state => state.snapshot)
  const machine = useShell(machineId)
  const terminals = terminalReviews.use(({ connections }) => connections)
  const changes = changeReviews.use(({ sessions }) => sessions)
  const pages = browserTabs.use(({ tabs }) => tabs)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is made from all of them
  return useMemo(
    () => reviewConnections(shell.getState(), paneId),
    [paneId, snapshot, machine, terminals, changes, pages],
  )
}

export function openReviewConnection(paneId: string, { id, kind, open }: ReviewConnection): void {
  // An entry may outlive its pane, and then nothing is opened, whatever its kind.
  if (!findPaneInSnapshot(shell.getState().snapshot, paneId)) return
  switch (kind) {
    case 'terminal': {
      // The entry does not carry the pane under review, so the connection is looked up by id. One
      // dropped since the list was made is passed over.
      const connection = terminalReviews.getState().connections.find(other => other.id === id)
      if (!connection) return
      if (open) revealPane(connection.reviewPaneId)
      else void reopenTerminalReview(connection)
      return
    }
    case 'browser':
      if (open) bringBrowserTabInFront(id)
      else reopenClosedBrowserReview(paneId, id)
      return
    case 'files':
      // The open flag is not asked here, as an open review and a closed one go the same way.
      reopenChangeReview(id)
  }
}

export function disconnectReviewConnection(paneId: string, { id, kind }: ReviewConnection): void {
  switch (kind) {
    case 'terminal':
      disconnectTerminalReview(id)
      return
    case 'browser':
      disconnectReviewAgent(id, paneId)
      return
    case 'files':
      dropChangeReview(id)
  }
}

/**
 * A terminal's detail is its shell script, or else its command without empty parts: printf with
 * '[%s]', '' and 'c' reads "printf [%s] c". With neither, the text for an interactive shell stands
 * in. Its pane counts as open only if the snapshot has it and it has not exited; a missing pane
 * gives undefined, which is not false.
 */
function reviewConnections(state: ShellState, paneId: string): ReviewConnection[] {
  // Terminals and change reviews are compared by machine as well as by pane, since the same pane
  // id may turn up on another machine.
  const pane = { machineId: machineId(state), paneId }
  const terminals = terminalReviews
    .getState()
    .connections.filter(
      ({ machineId, ownerPaneId }) => machineId === pane.machineId && ownerPaneId === paneId,
    )
  const openPages = openBrowserTabs(state).filter(({ reviewAgentPaneId }) => reviewAgentPaneId === paneId)
  const changes = changeReviews.getState().sessions.filter(session => isOfSamePane(session, pane))
  return [
    ...terminals.map(({ id, reviewPaneId, initialExecutable, initialArguments, initialShellScript }) => ({
      id,
      kind: 'terminal' as const,
      title: t('app.reviews.terminal'),
      detail:
        initialShellScript ||
        [initialExecutable, ...initialArguments].filter(Boolean).join(' ') ||
        t('app.reviews.interactiveShell'),
      open: findPaneInSnapshot(state.snapshot, reviewPaneId)?.pane.exited === false,
    })),
    ...openPages.map(({ id, title, url }) => page(id, title, url, true)),
    ...closedReviewBrowsers(state, paneId).map(({ id, title, url }) => page(id, title, url, false)),
    ...changes.map(({ id, title, files, open }) => ({
      id,
      kind: 'files' as const,
      title,
      detail: t('app.reviews.fileCount', { count: files.length }),
      open,
    })),
  ]
}

function page(id: string, title: string, detail: string, open: boolean): ReviewConnection {
  return { id, kind: 'browser', title: title || t('app.reviews.browser'), detail, open }
}
