/*
 * Shows the form for what belongs to the workflow as a whole and writes each change into the
 * definition's text. The shown values come from the parsed workflow and are not kept here: a
 * change goes through set to apply, and comes back as a new workflow once the text has been
 * replaced. The catch-up choice is there only while the workflow has a schedule.
 */
import type { WorkflowForm } from '../../../../domain/workflows/definition-form'
import { setWorkflowField, type WorkflowField } from '../../../../domain/workflows/edit-definition'
import { useTranslator } from '../../../kit/localization/use-translator'
import { SelectField } from '../controls/select-field'
import { WorkflowSchedulePicker } from '../controls/workflow-schedule-picker'
import type { ApplyEdit } from './edited-definition'

interface WorkflowSettingsInspectorProps {
  workflow: WorkflowForm
  apply: ApplyEdit
}

/** What concerns the whole workflow. A choice that holds without a word is not written. */
export function WorkflowSettingsInspector({ workflow, apply }: WorkflowSettingsInspectorProps) {
  const { t } = useTranslator()
  // Null is passed for the choices that hold by default, latest for catchup and interactive for
  // shell_env, and for a schedule that the picker has cleared. A new default must therefore be
  // changed both in the comparison that gives null and in what reads the definition. The
  // description is passed as typed, even when it is empty. The result of apply is not needed,
  // since a refused edit leaves the fields at their old values.
  const set = (field: WorkflowField, value: string | null) =>
    apply(source => setWorkflowField(source, field, value))

  return (
    <>
      <h3 className="workflow-inspector-heading">{t('workflows.editor.settings.heading')}</h3>
      <label className="field">
        <span>{t('workflows.editor.settings.description')}</span>
        <input
          type="text"
          placeholder={t('workflows.editor.settings.descriptionPlaceholder')}
          value={workflow.description}
          onChange={({ target }) => set('description', target.value)}
        />
      </label>
      <div className="field">
        <span>{t('workflows.editor.settings.when')}</span>
        <WorkflowSchedulePicker
          label={t('workflows.editor.settings.when')}
          value={workflow.schedule}
          onChange={cron => set('schedule', cron)}
        />
        <small>{t('workflows.editor.settings.whenHint')}</small>
      </div>
      {workflow.schedule !== null && (
        <SelectField
          label={t('workflows.editor.settings.catchup')}
          options={[
            { value: 'latest', label: t('workflows.editor.settings.catchupLatest') },
            { value: 'none', label: t('workflows.editor.settings.catchupNone') },
            { value: 'all', label: t('workflows.editor.settings.catchupAll') },
          ]}
          value={workflow.catchup}
          onChange={catchup => set('catchup', catchup === 'latest' ? null : catchup)}
        />
      )}
      <SelectField
        label={t('workflows.editor.settings.environment')}
        options={[
          { value: 'interactive', label: t('workflows.editor.settings.environmentInteractive') },
          { value: 'login', label: t('workflows.editor.settings.environmentLogin') },
        ]}
        value={workflow.shellEnv}
        hint={t('workflows.editor.settings.selectStep')}
        onChange={shell => set('shell_env', shell === 'interactive' ? null : shell)}
      />
    </>
  )
}
