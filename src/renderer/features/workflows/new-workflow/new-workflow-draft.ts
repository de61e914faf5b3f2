import { useState } from 'react'
import { parseJson } from '../../../../domain/parse-json'
import { NEW_WORKFLOW_TEMPLATE } from '../../../../domain/workflows/definition-text'
import type {
  WorkflowAgentPermission,
  WorkflowAgentProvider,
} from '../../../../domain/workflows/workflow-records'
import { setWorkingCopy, useWorkingCopy, workingCopyAt } from '../editor/working-copies'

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

/** No workflow can have this name. The user is asked by it before the draft goes. */
const NAME = 'new-workflow.yaml'

/** Outlasts the window and a crash as edited definitions do, until the workflow is created. */
export function useNewWorkflowDraft() {
  const [copy, place] = useWorkingCopy(NAME)
  // Of a store the page would hear only when it is all there, and lose the first letters of who types at once.
  const [typed, setTyped] = useState<NewWorkflowDraft>()
  const draft = typed ?? readDraft(copy?.source)
  const change = (changes: Partial<NewWorkflowDraft>) => {
    const changed = { ...draft, ...changes }
    setTyped(changed)
    setWorkingCopy(
      place,
      hasWords(changed) ? { source: JSON.stringify(changed), baseRevision: 'none' } : undefined,
    )
  }
  /** What is written in the other mode, or was typed meanwhile, has not become a workflow, and stays. */
  const discard = (created: NewWorkflowDraft) => {
    const { task, yaml } = readDraft(workingCopyAt(place)?.source)
    const isDone = created.mode === 'task' ? task.prompt === created.task.prompt : yaml === created.yaml
    change({ ...FIRST_DRAFT, task, yaml, ...(isDone && { [created.mode]: FIRST_DRAFT[created.mode] }) })
  }
  return { draft, change, discard }
}

function hasWords({ typedName, task, yaml }: NewWorkflowDraft): boolean {
  return Boolean(typedName) || task.prompt !== '' || yaml !== NEW_WORKFLOW_TEMPLATE
}

function readDraft(text = ''): NewWorkflowDraft {
  return { ...FIRST_DRAFT, ...(parseJson(text) as NewWorkflowDraft | undefined) }
}
