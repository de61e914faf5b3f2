import type { AlarmRequest } from '../../../domain/alarms/alarm'
import type { Pane, SessionTab, Workspace } from '../../../domain/workspaces/snapshot'
import { workspaceName } from '../../../domain/workspaces/workspace-name'

/** Where an alarm comes from: in words, and for its click. */
export function paneOrigin(
  workspace: Workspace,
  tab: SessionTab,
  pane: Pane,
  name: string,
): Pick<AlarmRequest, 'subtitle' | 'target'> {
  return {
    subtitle: `${workspaceName(workspace)} · ${name}`,
    target: { workspaceId: workspace.id, sessionTabId: tab.id, paneId: pane.id },
  }
}
