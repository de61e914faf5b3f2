import type { MouseEvent } from 'react'
import type { Agent } from '../../../domain/agents/agent'
import { useTranslator } from '../../kit/localization/use-translator'
import { ContextMenu } from '../../kit/popups/context-menu'
import { popupSlot } from '../../model/dialogs/popup-slot'
import { showErrorToast } from '../../model/toasts/show-toast'
import { renameAgent, useAgentName } from './agent-names'
import { agentNameDialog } from './agent-rename-dialog'
import { stopAgent } from './stop-agent'

interface AgentAtPointer {
  agent: Agent
  x: number
  y: number
}

const agentMenu = popupSlot<AgentAtPointer>()

export function openAgentMenu(press: MouseEvent, agent: Agent): void {
  press.preventDefault()
  agentMenu.open({ agent, x: press.clientX, y: press.clientY })
}

export function AgentMenu() {
  const menu = agentMenu.use()
  return menu && <OpenAgentMenu {...menu} />
}

function OpenAgentMenu({ agent, x, y }: AgentAtPointer) {
  const { t } = useTranslator()
  const isNamed = useAgentName(agent) !== undefined
  const isBusy = agent.state === 'WORKING' || agent.state === 'STARTING'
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
