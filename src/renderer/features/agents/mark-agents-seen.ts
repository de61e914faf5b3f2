import { shallow } from 'zustand/vanilla/shallow'
import { shouldMarkForegroundAgentSeen } from '../../../domain/agents/agent-monitor-visibility'
import { currentTab } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { refreshInBackground } from '../../model/state/snapshot'

/** Tells the service when the user looks at an agent that has finished. */
export function markForegroundAgentsSeen(): void {
  /** The time of the completion that was marked last, by pane: a snapshot may skip all that lies between two. */
  const marked = new Map<string, string>()
  /** By an agent's input in a web page, the document believes to have the keyboard again. */
  let isWindowLeft = false

  const check = () => {
    const state = shell.getState()
    const agent = currentTab(state)?.panes.find(({ id }) => id === state.selectedPaneId)?.agent
    if (!agent) return
    const { paneId, observedAtUnixMs } = agent
    const isSeen = shouldMarkForegroundAgentSeen({
      connected: state.connectionState === 'connected',
      terminalVisible: state.frontView.kind === 'split-tree' || state.frontView.kind === 'zoomed-pane',
      documentVisible: document.visibilityState === 'visible',
      windowFocused: !isWindowLeft && document.hasFocus(),
      completedUnread: agent.state === 'COMPLETED_UNREAD',
      requestPending: marked.get(paneId) === observedAtUnixMs,
    })
    if (agent.state !== 'COMPLETED_UNREAD') marked.delete(paneId)
    if (!isSeen) return
    marked.set(paneId, observedAtUnixMs)
    // After a failure the next look tries again.
    quilfen.markAgentSeen(paneId).then(refreshInBackground, () => marked.delete(paneId))
  }

  shell.subscribe(
    ({ snapshot, selectedPaneId, frontView, connectionState }) => [
      snapshot,
      selectedPaneId,
      frontView,
      connectionState,
    ],
    check,
    { equalityFn: shallow },
  )
  addEventListener('blur', () => (isWindowLeft = true))
  addEventListener('focus', () => {
    isWindowLeft = false
    check()
  })
  document.addEventListener('visibilitychange', check)
}
