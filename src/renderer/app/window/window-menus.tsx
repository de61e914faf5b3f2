import { AgentMenu } from '../../features/agents/agent-menu'
import { TabMenu } from '../../features/workspaces/tab-menu'
import { WorkspaceMenu } from '../../features/workspaces/workspace-menu'

/** The menus of what can be right-clicked. Each draws nothing while it is closed. */
export function WindowMenus() {
  return (
    <>
      <WorkspaceMenu />
      <TabMenu />
      <AgentMenu />
    </>
  )
}
