/*
 * Draws a button that opens the workflows window and carries a mark while the attention count is
 * above zero. It can be pressed only while the shell store has the connection as connected. It
 * passes no run id, so pressing it while the window is open changes nothing.
 */
import { Workflow } from 'lucide-react'
import { useTranslator } from '../../kit/localization/use-translator'
import { machineViewKey } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { AttentionMark } from './pieces/attention-mark'
import { useWorkflowAttention } from './use-workflow-attention'
import { openWorkflows, workflowsWindow } from './workflows-shown'

/** The rail's way to the workflows of the machine. */
export function WorkflowsButton() {
  const { t } = useTranslator()
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  // The second argument tells the hook whether the workflows window is open at the moment.
  const attention = useWorkflowAttention(useShell(machineViewKey), workflowsWindow.use() !== null)

  return (
    <button
      type="button"
      className="row rail-nav-item"
      disabled={!isConnected}
      onClick={() => openWorkflows()}
    >
      <Workflow />
      <span>{t('app.sidebar.workflows')}</span>
      {attention > 0 && (
        <AttentionMark
          title={t('app.sidebar.workflowAttention', { count: attention })}
          label={t('app.sidebar.workflowsNeedAttention')}
        />
      )}
    </button>
  )
}
