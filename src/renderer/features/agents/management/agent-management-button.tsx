/*
 * Opens the agent management dialog on its usage tab, by handing that tab to the popup slot that
 * the dialog's other users share.
 */
import { Bot } from 'lucide-react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { agentManagement } from './agent-management'

export function AgentManagementButton() {
  const { t } = useTranslator()

  return (
    <IconButton
      title={t('app.sidebar.agentManagement')}
      label={t('app.sidebar.openAgentManagement')}
      data-guide="agent-management"
      onClick={() => agentManagement.open('usage')}
    >
      <Bot />
    </IconButton>
  )
}
