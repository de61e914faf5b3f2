/*
 * Projects the shell state to one machine record and publishes it whenever its JSON text differs
 * from the one published last. Store changes, agent titles and the language all lead to the same
 * `publish`, which reads the state afresh, so it does not matter which of them fired. Agent names
 * take a separate path and are sent as they come, whether or not the monitor is on. The returned
 * function ends the subscriptions.
 */
import { shallow } from 'zustand/vanilla/shallow'
import {
  type AgentMonitorMachineState,
  projectAgentMonitorMachine,
} from '../../../../domain/agents/agent-monitor-state'
import { asOne } from '../../../../domain/as-one'
import { i18n, t } from '../../../../locales/i18n'
import { machineId, machineName } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell } from '../../../model/state/shell-store'
import { agentTitles, followAgentNames, followAgentTitles } from '../agent-names'

/** Tells the Live Agent Monitor, while it is on, what this window shows and what the user calls the agents. */
export function feedAgentMonitor(): () => void {
  // The empty text stands for a monitor that is off, because JSON.stringify gives undefined for
  // undefined. Turning it off resets this, so turning it on again publishes even an unchanged
  // machine.
  let published = ''

  const publish = () => {
    const state = shell.getState()
    const machine = state.preferences.liveAgentMonitorEnabled ? projectShownMachine(state) : undefined
    const text = JSON.stringify(machine) ?? ''
    if (text === published) return
    published = text
    // The next change brings all of it again.
    if (machine) quilfen.publishAgentMonitorState(machine).catch(() => {})
  }

  // Sends the present state once, since the subscription below reports only later changes.
  publish()
  i18n.on('languageChanged', publish)
  return asOne(
    () => i18n.off('languageChanged', publish),
    followAgentTitles(publish),
    followAgentNames(names => {
      quilfen.setAgentMonitorNames(names).catch(() => {})
    }),
    shell.subscribe(
      state => [
        state.preferences.liveAgentMonitorEnabled,
        state.snapshot,
        state.connectionState,
        state.activeConnectionId,
        state.machineDisplayName,
        state.selectedPaneId,
        state.theme,
      ],
      publish,
      { equalityFn: shallow },
    ),
  )
}

function projectShownMachine(state: ShellState): AgentMonitorMachineState {
  const { snapshot, theme, connectionState, selectedPaneId } = state
  const machine = { machineId: machineId(state), machineName: machineName(state), theme }
  // Without a snapshot the machine is still reported, with its connection state and no agents.
  if (!snapshot) return { ...machine, connectionState, agents: [] }
  const titleOf = agentTitles()
  const projection = projectAgentMonitorMachine(
    { ...machine, snapshot, includeExited: false, activePaneId: selectedPaneId },
    (agent, workspaceId) => titleOf(agent, workspaceId) ?? t('common.labels.untitled'),
  )
  return { ...projection, connectionState }
}
