/*
 * Lets the user rename an agent's conversation in a dialog. Whoever opens `agentNameDialog` with
 * an agent makes `AgentRenameDialog` show it, and submitting writes the name to the agent names
 * and empties the slot.
 */
import type { Agent } from '../../../domain/agents/agent'
import { MAX_AGENT_NAME_CHARS } from '../../../domain/agents/agent-names'
import { RenameDialog } from '../../kit/dialogs/rename-dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { machinePopupSlot } from '../../model/dialogs/popup-slot'
import { renameAgent, useAgentName } from './agent-names'
import { useConversationTitle } from './history/conversation-titles'

export const agentNameDialog = machinePopupSlot<Agent>()

export function AgentRenameDialog() {
  const agent = agentNameDialog.use()
  return agent && <OpenAgentRename agent={agent} onClose={agentNameDialog.close} />
}

function OpenAgentRename({ agent, onClose }: { agent: Agent; onClose: () => void }) {
  const { t } = useTranslator()
  const name = useAgentName(agent)
  // Asked for apart from the user's name, because the placeholder shows what the conversation
  // would be called without one.
  const title = useConversationTitle(agent)

  return (
    <RenameDialog
      title={t('app.agentMenu.renameTitle')}
      label={t('app.agentMenu.nameLabel')}
      name={name ?? ''}
      maxLength={MAX_AGENT_NAME_CHARS}
      placeholder={title ?? t('common.labels.untitled')}
      hint={t('app.agentMenu.renameHint')}
      submitEmpty={t('app.agentMenu.useConversationTitle')}
      onCancel={onClose}
      onSubmit={newName => {
        // An empty name is passed on like any other and removes the user's name. The store is
        // written synchronously, so the dialog can close at once.
        renameAgent(agent, newName)
        onClose()
      }}
    />
  )
}
