/*
 * Draws the menu that fits the `contextMenu` entry of the shell's state. The entry's `kind`
 * chooses the component and its other fields become the props. Closing sets the entry to null,
 * which removes the menu.
 */
import { AgentMenu } from '../../features/agents/agent-menu'
import { TabMenu } from '../../features/workspaces/tab-menu'
import { WorkspaceMenu } from '../../features/workspaces/workspace-menu'
import { shell, useShell } from '../../model/state/shell-store'

/** The menu of what was right-clicked. */
export function OpenContextMenu() {
  const target = useShell(({ contextMenu }) => contextMenu)

  // With no target the optional chaining yields undefined, which is why the empty case is
  // `undefined` and not null.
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
