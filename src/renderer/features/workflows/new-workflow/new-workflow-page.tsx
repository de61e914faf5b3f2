/*
 * Lets the user create a workflow either from a short agent task or from YAML written by hand.
 * Both forms edit one stored draft, which holds its mode, so switching between them loses nothing.
 * Creating turns the active form into source text, saves it under the name, switches the schedule
 * on if that was asked for, clears the finished part of the draft and then tells the caller. A
 * save that is turned down leaves the draft as it was and lists the issues instead.
 */
import { Lightbulb, Plus } from 'lucide-react'
import { useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import { agentTaskSource, firstLineTitle, suggestWorkflowName } from '../../../../domain/workflows/agent-task'
import { isWorkflowName } from '../../../../domain/workflows/workflow-name'
import type {
  WorkflowAgentPermission,
  WorkflowAgentProvider,
  WorkflowIssue,
} from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WordChoice } from '../../../kit/look/word-choice'
import { refusalWhenLeft } from '../../../model/state/still-shown'
import { WorkflowModelPicker } from '../controls/workflow-model-picker'
import { WorkflowPermissionSelect } from '../controls/workflow-permission-select'
import { WorkflowProviderChoice } from '../controls/workflow-provider-choice'
import { WorkflowSchedulePicker } from '../controls/workflow-schedule-picker'
import { useWorkflowValidation } from '../editor/use-workflow-validation'
import { YamlWithPreview } from '../editor/workflow-yaml-tab'
import { WorkflowIssueList } from '../pieces/workflow-issue-list'
import { WorkflowNotice } from '../pieces/workflow-notice'
import { useOperation } from '../use-operation'
import { type NewTask, useNewWorkflowDraft } from './new-workflow-draft'
import './new-workflow-page.css'

interface NewWorkflowPageProps {
  /** With the reason, when the workflow is there but its schedule could not be switched on. */
  onCreated: (name: string, failure?: string) => void
}

export function NewWorkflowPage({ onCreated }: NewWorkflowPageProps) {
  const { t } = useTranslator()
  const { draft, change, discard } = useNewWorkflowDraft()
  const { mode, typedName, task, yaml } = draft
  // Issues from a save that was turned down. They are kept apart from the live validation, which
  // goes to the YAML preview, and stay until the next attempt.
  const [saveIssues, setSaveIssues] = useState<readonly WorkflowIssue[]>([])
  const { busy, error, operate } = useOperation<'create'>()

  // Only null lets the suggestion through. A name that was typed and then emptied is '', which
  // stays empty and no longer follows the prompt.
  const name = typedName ?? suggestWorkflowName(task.prompt)
  // The YAML can be checked before it has a usable name; 'draft' stands in until then.
  const validation = useWorkflowValidation(isWorkflowName(typedName) ? typedName : 'draft', yaml)
  // A validation without a result yet does not hold the button back; only a definite false does. A
  // prompt of nothing but spaces does not count as a task.
  const isReady = mode === 'task' ? task.prompt.trim() !== '' : validation?.valid !== false

  // Works on the draft of the render in which the button was pressed, even if the user types on
  // while the save is under way.
  const create = () =>
    operate('create', async () => {
      setSaveIssues([])
      const refuseWhenLeft = refusalWhenLeft()
      // The task form becomes a definition described by the first line of its prompt; YAML goes
      // out exactly as written.
      const source =
        mode === 'task' ? agentTaskSource({ ...task, description: firstLineTitle(task.prompt) }) : yaml
      const { saved, issues } = await quilfen.workflow('save', { name, source, create: true })
      // Ends here without discarding or reporting anything, so the user can mend the same draft
      // and try again.
      if (!saved) return setSaveIssues(issues)
      refuseWhenLeft()
      // The switch keeps its value while hidden, so enableNow may still be true when the schedule
      // is null; both have to be checked. A workflow from YAML is never switched on here.
      const isEnabled = mode === 'task' && task.schedule !== null && task.enableNow
      // The workflow exists by now, so a failure comes back as text instead of being thrown. A
      // throw would skip the next two steps and leave the draft of a workflow that is already
      // there.
      const failure = isEnabled ? await enableSchedule(name) : undefined
      // Passes what was submitted, so that discard can compare it with the stored draft: a prompt
      // changed during the save differs and is kept.
      discard(draft)
      onCreated(name, failure)
    })

  return (
    <article className="new-workflow">
      <header className="workflows-heading">
        <div>
          <h2>{t('workflows.newWorkflow.title')}</h2>
          <p>{t('workflows.newWorkflow.description')}</p>
        </div>
        <WordChoice
          label={t('workflows.newWorkflow.startFrom')}
          options={[
            { value: 'task', label: t('workflows.newWorkflow.agentTask') },
            { value: 'yaml', label: 'YAML' },
          ]}
          value={mode}
          onChoose={mode => change({ mode })}
        />
      </header>
      {mode === 'task' ? (
        <>
          <AgentTaskFields task={task} onChange={changes => change({ task: { ...task, ...changes } })} />
          <NameField name={name} onChange={typedName => change({ typedName })} />
          <p className="new-workflow-hint">
            <Lightbulb />
            {t('workflows.newWorkflow.severalSteps')}
          </p>
        </>
      ) : (
        <>
          <NameField
            name={typedName ?? ''}
            placeholder="daily-digest"
            onChange={typedName => change({ typedName })}
          />
          <YamlWithPreview source={yaml} validation={validation} onChange={yaml => change({ yaml })} />
        </>
      )}
      <WorkflowIssueList issues={saveIssues} />
      {error !== null && <WorkflowNotice tone="error">{error}</WorkflowNotice>}
      <footer>
        <button
          type="button"
          className="primary-button"
          disabled={busy !== null || !isWorkflowName(name) || !isReady}
          onClick={create}
        >
          <Plus />
          {t('workflows.newWorkflow.create')}
        </button>
      </footer>
    </article>
  )
}

/**
 * Gives undefined on success and otherwise a message fit to show; it does not throw for a failed
 * call.
 */
async function enableSchedule(name: string): Promise<string | undefined> {
  try {
    await quilfen.workflow('set_enabled', { name, enabled: true })
    return undefined
  } catch (failure) {
    return shownErrorMessage(failure)
  }
}

function AgentTaskFields({
  task,
  onChange,
}: {
  task: NewTask
  /**
   * Fields that change together must come in one call. The page merges the changes into the task
   * of its last render, so a second call in the same event would undo the first. That is why
   * choosing a provider sends the emptied model and the new permission along with it.
   */
  onChange: (changes: Partial<NewTask>) => void
}) {
  const { t } = useTranslator()

  return (
    <>
      <label className="field">
        <span>{t('workflows.newWorkflow.promptLabel')}</span>
        <textarea
          rows={5}
          // biome-ignore lint/a11y/noAutofocus: the page is there for this one sentence
          autoFocus
          placeholder={t('workflows.newWorkflow.promptPlaceholder')}
          value={task.prompt}
          onChange={({ target }) => onChange({ prompt: target.value })}
        />
        <small>{t('workflows.newWorkflow.promptHint')}</small>
      </label>
      <div className="new-workflow-line">
        <WorkflowProviderChoice
          label={t('workflows.newWorkflow.agent')}
          value={task.provider}
          onChoose={provider => onChange({ provider, model: '', permission: permissionFor(provider, task) })}
        />
        <WorkflowPermissionSelect value={task.permission} onChange={permission => onChange({ permission })} />
      </div>
      <WorkflowModelPicker
        provider={task.provider}
        value={task.model}
        onChange={model => onChange({ model })}
      />
      <div className="field">
        <span>{t('workflows.newWorkflow.when')}</span>
        <WorkflowSchedulePicker
          label={t('workflows.newWorkflow.when')}
          value={task.schedule}
          onChange={schedule => onChange({ schedule })}
        />
        <small>{t('workflows.newWorkflow.whenHint')}</small>
        {task.schedule !== null && (
          <label className="new-workflow-switch">
            <input
              type="checkbox"
              role="switch"
              aria-checked={task.enableNow}
              checked={task.enableNow}
              onChange={({ target }) => onChange({ enableNow: target.checked })}
            />
            {t('workflows.newWorkflow.enableNow')}
          </label>
        )}
      </div>
    </>
  )
}

/** Nothing holds Antigravity back, so it takes full access, which nobody then keeps by accident. */
function permissionFor(provider: WorkflowAgentProvider, former: NewTask): WorkflowAgentPermission {
  if (provider === 'agy') return 'full'
  // Full access taken on through 'agy' falls back to 'read-only' on leaving it, even if it had
  // been chosen under the provider before; between other providers the permission carries over. So
  // 'claude' with 'full', then 'agy', then 'claude' ends at 'read-only'.
  return former.provider === 'agy' ? 'read-only' : former.permission
}

interface NameFieldProps {
  name: string
  placeholder?: string
  onChange: (name: string) => void
}

function NameField({ name, placeholder, onChange }: NameFieldProps) {
  const { t } = useTranslator()
  // An empty field is not marked as wrong, so the YAML form does not open with an alert. The
  // create button makes its own check of the name.
  const isWrong = name !== '' && !isWorkflowName(name)

  return (
    <label className="field">
      <span>{t('workflows.newWorkflow.name')}</span>
      <input
        type="text"
        spellCheck={false}
        placeholder={placeholder}
        aria-invalid={isWrong}
        value={name}
        onChange={({ target }) => onChange(target.value)}
      />
      <small role={isWrong ? 'alert' : undefined}>
        {t(isWrong ? 'workflows.newWorkflow.nameInvalid' : 'workflows.newWorkflow.nameHint')}
      </small>
    </label>
  )
}
