import { useState } from 'react'
import { NEW_WORKFLOW_TEMPLATE } from '../../../../domain/workflows/definition-text'
import type {
  WorkflowAgentPermission,
  WorkflowAgentProvider,
} from '../../../../domain/workflows/workflow-records'
import { featureStore } from '../../../model/state/feature-store'
import { machineId } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'

/** What one agent is to do, and when. */
export interface NewTask {
  prompt: string
  provider: WorkflowAgentProvider
  permission: WorkflowAgentPermission
  model: string
  schedule: string | null
  enableNow: boolean
}

interface NewWorkflowDraft {
  mode: 'task' | 'yaml'
  /** Null until the user has named it; then nothing is suggested any more. */
  typedName: string | null
  task: NewTask
  yaml: string
}

const FIRST_DRAFT: NewWorkflowDraft = {
  mode: 'task',
  typedName: null,
  task: {
    prompt: '',
    provider: 'claude',
    permission: 'read-only',
    model: '',
    schedule: '0 9 * * *',
    enableNow: true,
  },
  yaml: NEW_WORKFLOW_TEMPLATE,
}

/** By machine. Like every edited definition it outlasts the window, here until the workflow is created. */
const drafts = featureStore<{ [machine: string]: NewWorkflowDraft | undefined }>(() => ({}))

export function useNewWorkflowDraft() {
  const machine = useShell(machineId)
  // Of a store the page would hear only when it is all there, and lose the first letters of who types at once.
  const [draft, setDraft] = useState(() => drafts.getState()[machine] ?? FIRST_DRAFT)
  const change = (changes: Partial<NewWorkflowDraft>) => {
    const changed = { ...draft, ...changes }
    setDraft(changed)
    drafts.setState({ [machine]: changed })
  }
  const discard = () => drafts.setState({ [machine]: undefined })
  return { draft, change, discard }
}
