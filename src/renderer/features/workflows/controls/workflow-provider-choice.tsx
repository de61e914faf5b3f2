import type { WorkflowAgentProvider } from '../../../../domain/workflows/workflow-records'
import { WordChoice } from '../../../kit/look/word-choice'

const PROVIDERS = [
  { value: 'claude', label: 'Claude' },
  { value: 'codex', label: 'Codex' },
  { value: 'agy', label: 'Antigravity' },
] as const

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
