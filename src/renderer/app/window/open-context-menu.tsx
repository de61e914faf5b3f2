import { AgentMenu } from '../agents/agent-menu'
import { shell, useShell } from '../state/shell-store'
import { TabMenu } from '../workspaces/tab-menu'
import { WorkspaceMenu } from '../workspaces/workspace-menu'

/** The menu of what was right-clicked. */
export function OpenContextMenu() {
  const target = useShell(({ contextMenu }) => contextMenu)

  switch (target?.kind) {
    case undefined:
      return null
    case 'session-tab':
      return <TabMenu {...target} onClose={close} />
    case 'workspace':
      return <WorkspaceMenu {...target} onClose={close} />
    case 'agent':
      return <AgentMenu {...target} onClose={close} />
  }
}

function close(): void {
  shell.setState({ contextMenu: null })
}
