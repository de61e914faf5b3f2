/*
 * Offers the known agent providers as a labelled choice and hands the picked one to the caller,
 * which keeps the value.
 */
import { agentShortName } from '../../../../domain/agents/agent-catalog'
import {
  WORKFLOW_AGENT_PROVIDERS,
  type WorkflowAgentProvider,
} from '../../../../domain/workflows/workflow-records'
import { WordChoice } from '../../../kit/look/word-choice'

/**
 * Built once as the module loads, so the list keeps its identity between renders.
 */
const PROVIDERS = WORKFLOW_AGENT_PROVIDERS.map(value => ({ value, label: agentShortName(value) }))

interface WorkflowProviderChoiceProps {
  label: string
  value: WorkflowAgentProvider
  onChoose: (provider: WorkflowAgentProvider) => void
}

export function WorkflowProviderChoice({ label, ...choice }: WorkflowProviderChoiceProps) {
  return (
    <div className="field">
      <span>{label}</span>
      <WordChoice label={label} options={PROVIDERS} {...choice} />
    </div>
  )
}
