/*
 * Draws the right-click menu of an agent, from which it can be renamed, given back its
 * conversation's title or stopped. `openAgentMenu` fills the slot with the agent and the pointer's
 * position, and `AgentMenu` draws from it until the slot is closed.
 */
import type { Agent } from '../../../domain/agents/agent'
import { isAgentBusyState } from '../../../domain/agents/agent-state'
import { useTranslator } from '../../kit/localization/use-translator'
import { ContextMenu } from '../../kit/popups/context-menu'
import { pointerMenuSlot } from '../../model/dialogs/pointer-menu-slot'
import { showErrorToast } from '../../model/toasts/show-toast'
import { renameAgent, useAgentName } from './agent-names'
import { agentNameDialog } from './agent-rename-dialog'
import { stopAgent } from './stop-agent'

const agentMenu = pointerMenuSlot<Agent>()

export const openAgentMenu = agentMenu.openAt

export function AgentMenu() {
  // The inner component is mounted only with a menu open, so its hooks can rely on having an
  // agent.
  const menu = agentMenu.use()
  return menu && <OpenAgentMenu agent={menu.subject} x={menu.x} y={menu.y} />
}

function OpenAgentMenu({ agent, x, y }: { agent: Agent; x: number; y: number }) {
  const { t } = useTranslator()
  // Only a name given by the user counts here. Without one there is nothing to take back, and the
  // entry is left out.
  const isNamed = useAgentName(agent) !== undefined
  const isBusy = isAgentBusyState(agent.state)
  // Catches its own failure and shows it as a toast, since the menu is not there to report it.
  const stop = () =>
    stopAgent(agent.paneId).catch(failure => showErrorToast(t('app.errors.stopAgent'), failure))

  return (
    <ContextMenu
      x={x}
      y={y}
      label={t('app.agentMenu.label')}
      className="session-tab-menu agent-menu"
      items={[
        {
          label: t('common.actions.rename'),
          run: () => agentNameDialog.open(agent),
        },
        ...(isNamed
          ? [{ label: t('app.agentMenu.useConversationTitle'), run: () => renameAgent(agent, '') }]
          : []),
        { label: t('app.agentMenu.stopWorking'), keyCap: 'Esc', isDisabled: !isBusy, run: stop },
      ]}
      onClose={agentMenu.close}
    />
  )
}
