/*
 * Offers the three permissions of an agent through SelectField, with the hint of the chosen one
 * below. It keeps no state: the value comes from the parent, and a choice goes back through
 * onChange.
 */
import type { WorkflowAgentPermission } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { SelectField } from './select-field'

/**
 * Each entry holds the value, its label and its hint, read by position below. They are offered in
 * this order.
 */
const WORKFLOW_PERMISSION_OPTIONS = [
  ['read-only', 'workflows.permission.readOnly', 'workflows.permission.readOnlyHint'],
  ['workspace-write', 'workflows.permission.workspaceWrite', 'workflows.permission.workspaceWriteHint'],
  ['full', 'workflows.permission.full', 'workflows.permission.fullHint'],
] as const

interface WorkflowPermissionSelectProps {
  value: WorkflowAgentPermission
  onChange: (permission: WorkflowAgentPermission) => void
}

/** What an agent may do without asking. */
export function WorkflowPermissionSelect({ value, onChange }: WorkflowPermissionSelectProps) {
  const { t } = useTranslator()
  // A value without an entry gives undefined, and then no hint is shown.
  const chosen = WORKFLOW_PERMISSION_OPTIONS.find(([permission]) => permission === value)

  return (
    <SelectField
      label={t('workflows.permission.label')}
      options={WORKFLOW_PERMISSION_OPTIONS.map(([value, label]) => ({ value, label: t(label) }))}
      value={value}
      hint={chosen && t(chosen[2])}
      onChange={onChange}
    />
  )
}
