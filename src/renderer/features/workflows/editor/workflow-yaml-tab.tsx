/*
 * Shows a definition's text for editing, with a preview of the graph and the issues that the
 * service finds in it. WorkflowYamlTab gets the validation from the hook and passes it on to
 * YamlWithPreview, which asks for nothing itself and so also works with a validation from
 * elsewhere. Before the first answer the validation is null, which gives an empty graph and no
 * issues.
 */
import type { WorkflowValidation } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WorkflowGraph } from '../graph/workflow-graph'
import { WorkflowIssueList } from '../pieces/workflow-issue-list'
import type { EditedDefinition } from './edited-definition'
import { useWorkflowValidation } from './use-workflow-validation'
import { WorkflowYamlEditor } from './workflow-yaml-editor'
import './workflow-yaml-tab.css'

export function WorkflowYamlTab({ name, source, onChange }: EditedDefinition) {
  return (
    <YamlWithPreview source={source} validation={useWorkflowValidation(name, source)} onChange={onChange} />
  )
}

/**
 * The name is left out because only the request for a validation needs it.
 */
interface YamlWithPreviewProps extends Omit<EditedDefinition, 'name'> {
  validation: WorkflowValidation | null
}

/** A definition's text beside what the service makes of it. */
export function YamlWithPreview({ source, validation, onChange }: YamlWithPreviewProps) {
  const { t } = useTranslator()

  return (
    <div className="workflow-yaml">
      <WorkflowYamlEditor value={source} onChange={onChange} />
      <section className="workflow-preview" aria-label={t('workflows.newWorkflow.preview')}>
        <h3>{t('workflows.newWorkflow.preview')}</h3>
        <WorkflowGraph graph={validation?.graph ?? []} compact />
        <WorkflowIssueList issues={validation?.issues ?? []} />
      </section>
    </div>
  )
}
