import type { MouseEvent } from 'react'
import type { Agent } from '../../../domain/agents/agent'
import { useTranslator } from '../../kit/localization/use-translator'
import { ContextMenu } from '../../kit/popups/context-menu'
import { shell, useShell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'
import { agentName, renameAgent } from './agent-names'
import { stopAgent } from './stop-agent'

export function openAgentMenu(press: MouseEvent, agent: Agent): void {
  press.preventDefault()
  shell.setState({ contextMenu: { kind: 'agent', agent, x: press.clientX, y: press.clientY } })
}

interface AgentMenuProps {
  agent: Agent
  x: number
  y: number
  onClose: () => void
}

export function AgentMenu({ agent, x, y, onClose }: AgentMenuProps) {
  const { t } = useTranslator()
  const isNamed = useShell(state => agentName(state, agent) !== undefined)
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
          run: () => shell.setState({ openDialog: { kind: 'agent-name', agent } }),
        },
        ...(isNamed
          ? [{ label: t('app.agentMenu.useConversationTitle'), run: () => renameAgent(agent, '') }]
          : []),
        { label: t('app.agentMenu.stopWorking'), keyCap: 'Esc', isDisabled: !isBusy, run: stop },
      ]}
      onClose={onClose}
    />
  )
}
