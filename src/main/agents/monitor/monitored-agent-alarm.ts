/*
 * Raises a desktop alarm for a monitored agent, provided that its machine is connected, that no
 * window shows it and that the preferences want this kind of alarm. The text may need the
 * conversation history, which takes time, so preferences and visibility are looked at after it is
 * ready.
 */
import type { Agent } from '../../../domain/agents/agent'
import type { AgentMonitorItem, AgentMonitorTarget } from '../../../domain/agents/agent-monitor-state'
import { agentAlarmBody, agentAlarmTitleKey } from '../../../domain/alarms/agent-alarm-texts'
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { t } from '../../../locales/i18n'
import { showNativeAlarm } from '../../alarms/native-alarm'
import { connectionKeyOf, type SharedConnections } from '../../machines/shared-connections'

const HISTORY_LIMIT = 100

/** Tells of an agent whose machine no window shows. Windows raise their own alarms. */
export async function showMonitoredAgentAlarm(
  connections: SharedConnections,
  readPreferences: () => AppPreferences,
  openTarget: (target: AgentMonitorTarget) => void,
  { machineName, item, agent }: { machineName: string; item: AgentMonitorItem; agent: Agent },
): Promise<void> {
  const { state, target, workspaceName } = item
  const key = connectionKeyOf(target.machineId)
  const client = connections.get(key)?.client
  if (!client || connections.isShown(key)) return

  // Handed over as a function, so nothing is requested from the machine unless agentAlarmBody
  // calls it.
  const history = () => client.listAgentHistory(target.workspaceId, HISTORY_LIMIT, 'workspace', '')
  const body = await agentAlarmBody(agent, history, t('agents.fallbackName'))
  // COMPLETED_UNREAD and EXITED count as completion, every other state as attention. The category
  // picks the preference that decides and goes along with the alarm.
  const category = state === 'COMPLETED_UNREAD' || state === 'EXITED' ? 'completion' : 'attention'
  const { agentCompletionAlarms, agentAttentionAlarms, alarmSound } = readPreferences()
  const isWanted = category === 'completion' ? agentCompletionAlarms : agentAttentionAlarms
  // Asked a second time because a window may have turned to this machine while the body was
  // awaited; both would then raise an alarm.
  if (!isWanted || connections.isShown(key)) return

  // The key makes the alarm count towards this machine's limit of alarms a minute.
  await showNativeAlarm(
    key,
    {
      title: t(agentAlarmTitleKey(state)),
      subtitle: `${machineName} · ${workspaceName}`,
      body,
      category,
      sound: alarmSound,
    },
    () => openTarget(target),
  )
}
