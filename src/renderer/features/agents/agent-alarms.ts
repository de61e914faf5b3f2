/*
 * Watches the snapshots of the connected machine and turns changes in agents' states into spoken
 * news and desktop alarms. Each current snapshot is run through the alarm state kept for its
 * machine, which decides for each agent whether there is something to tell. What it reports goes
 * to `tellOfAgent`, which composes the text, has it spoken and then raises the alarm if the
 * preference for its category is on.
 */
import { AgentAlarmState } from '../../../domain/alarms/agent-alarm-state'
import { agentAlarmBody, agentAlarmTitleKey } from '../../../domain/alarms/agent-alarm-texts'
import { baseName } from '../../../domain/files/paths'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { type AgentEntry, workspaceAgents } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { isSnapshotCurrent, machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { stillShown } from '../../model/state/still-shown'
import { paneOrigin } from '../alarms/pane-origin'
import { raiseAlarm } from '../alarms/raise-alarm'
import { tabName } from '../workspaces/tab-name'
import { agentTitles } from './agent-names'
import { speakAgentNews } from './agent-news'
import { listAgentHistoryCached } from './history/agent-history'
import { AGENT_TITLE_HISTORY_LIMIT } from './history/conversation-titles'

const PREFERENCES = { completion: 'agentCompletionAlarms', attention: 'agentAttentionAlarms' } as const

/**
 * Tells the user when an agent of a workspace has finished or needs an answer: a screen reader always, and the
 * desktop as the user has chosen.
 */
export function keepAgentAlarms(): () => void {
  // Kept by machine for as long as the subscription lasts, so coming back to a machine continues
  // from what was last observed there.
  const agentAlarmStates = new Map<string, AgentAlarmState>()

  return shell.subscribe(
    state => (isSnapshotCurrent(state) ? state.snapshot : null),
    snapshot => {
      // A snapshot that is not current arrives as null and leaves the alarm states as they were.
      if (!snapshot) return
      const machine = machineId(shell.getState())
      const alarmState = agentAlarmStates.get(machine) ?? new AgentAlarmState()
      agentAlarmStates.set(machine, alarmState)
      // Gathers the agents of all workspaces before `retain` is called. Calling it per workspace
      // would hand it only part of the machine's agents.
      const ids = new Set<string>()
      for (const workspace of snapshot.workspaces) {
        for (const entry of workspaceAgents(workspace)) {
          ids.add(entry.agent.id)
          // Every agent is observed, even if nothing comes of it. If both flags are set,
          // completion wins.
          const { completion, attention } = alarmState.observe(entry.agent)
          if (completion || attention)
            void tellOfAgent(completion ? 'completion' : 'attention', workspace, entry)
        }
      }
      alarmState.retain(ids)
    },
  )
}

async function tellOfAgent(
  category: keyof typeof PREFERENCES,
  workspace: Workspace,
  { agent, tab, pane }: AgentEntry,
): Promise<void> {
  // An agent's terminal calls itself by what the agent does at the moment.
  const name = tab.customName || agentTitles()(agent, workspace.id) || baseName(pane.cwd) || tabName(tab)
  // Has to be taken before the wait below, to tell afterwards whether the machine is still the one
  // shown.
  const isStillShown = stillShown('machine')
  // Passed as a function, so the history is asked for only if the text needs it.
  const history = () => listAgentHistoryCached(workspace.id, AGENT_TITLE_HISTORY_LIMIT, 'workspace', '')
  const body = await agentAlarmBody(agent, history, t('agents.fallbackName'))
  // Read after the wait, so that a preference changed meanwhile counts.
  const { connectionState, preferences } = shell.getState()
  if (!isStillShown() || connectionState !== 'connected') return

  const title = t(agentAlarmTitleKey(agent.state))
  speakAgentNews(`${title}: ${body}`)
  // Stands after the speaking on purpose: the preference governs the desktop alarm alone.
  if (!preferences[PREFERENCES[category]]) return
  await raiseAlarm({
    title,
    body,
    category,
    event: [agent.id, agent.state, agent.observedAtUnixMs],
    ...paneOrigin(workspace, tab, pane, name),
  })
}
