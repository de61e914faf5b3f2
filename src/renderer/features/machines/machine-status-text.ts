/*
 * Builds the status line from the connection state, and from the snapshot once connected: a fixed
 * text for the other states, otherwise two counts.
 */
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { liveWorkspaceAgents } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import type { ConnectionState } from '../../model/state/shell-state'

/** The line below the machine's name. */
export function machineStatusText(
  connectionState: ConnectionState,
  snapshot: ServiceSnapshot | null,
): string {
  if (connectionState === 'connecting') return t('app.machine.connecting')
  if (connectionState !== 'connected') return t('app.machine.offline')
  // Connected without a snapshot counts as an empty list, so both counts are 0.
  const workspaces = snapshot?.workspaces ?? []
  const agents = workspaces.flatMap(liveWorkspaceAgents)
  return [
    t('app.machine.workspaceCount', { count: workspaces.length }),
    t('app.machine.agentCount', { count: agents.length }),
  ].join(' · ')
}
