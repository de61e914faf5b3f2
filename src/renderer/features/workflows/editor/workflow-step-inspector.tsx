/*
 * Shows the form for one step and turns its inputs into edits of the definition's text.
 * WorkflowStepInspector builds an EditedStep, with the node, the steps upstream of it and a set
 * bound to its id, and gives it to the parts that fit the node's kind. The shown values come from
 * the parsed node and return changed after apply has replaced the text. Two things are held
 * locally: a name until its field is left, and the workspace labels that the service gives.
 * Renaming and removing also tell the parent, which holds the selection.
 */
import { ChevronRight } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import {
  dependencyCandidates,
  upstreamOf,
  type WorkflowForm,
  type WorkflowNodeForm,
} from '../../../../domain/workflows/definition-form'
import {
  removeNode,
  renameNode,
  setNodeField,
  setNodeKind,
  setNodeNeeds,
  type WorkflowNodeField,
} from '../../../../domain/workflows/edit-definition'
import { isWorkflowName } from '../../../../domain/workflows/workflow-name'
import { TranslatedText } from '../../../kit/localization/translated-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WordChoice } from '../../../kit/look/word-choice'
import { numberBetween } from '../controls/number-between'
import { SelectField } from '../controls/select-field'
import { withOwnOption } from '../controls/with-own-option'
import { WorkflowModelPicker } from '../controls/workflow-model-picker'
import { WorkflowPermissionSelect } from '../controls/workflow-permission-select'
import { WorkflowProviderChoice } from '../controls/workflow-provider-choice'
import type { ApplyEdit } from './edited-definition'
import { WorkflowOutputTokens } from './workflow-output-tokens'
import './workflow-step-inspector.css'

interface WorkflowStepInspectorProps {
  workflow: WorkflowForm
  node: WorkflowNodeForm
  apply: ApplyEdit
  /**
   * Called with the new id, and only after the text was changed. The parent must select it, as the
   * old id no longer names this step.
   */
  onRenamed: (id: string) => void
  /**
   * Called only when the removal went through; after a refused one the step stays selected.
   */
  onRemoved: () => void
}

export function WorkflowStepInspector(props: WorkflowStepInspectorProps) {
  const { workflow, node, apply, onRenamed, onRemoved } = props
  const { t } = useTranslator()
  const step: EditedStep = {
    node,
    apply,
    upstream: upstreamOf(workflow, node.id),
    // Each call is one edit of the whole text, which begins from the text that apply holds at that
    // render. Fields that must change together need one apply with nested edits instead of two
    // calls of set.
    set: (field, value) => apply(source => setNodeField(source, node.id, field, value)),
  }

  return (
    <>
      <div className="workflow-inspector-heading">
        <h3>{t('workflows.editor.step.heading')}</h3>
        <button
          type="button"
          className="button danger-button"
          onClick={() => apply(source => removeNode(source, node.id)) && onRemoved()}
        >
          {t('common.actions.remove')}
        </button>
      </div>
      <StepName id={node.id} apply={apply} onRenamed={onRenamed} />
      <div className="field">
        <span>{t('workflows.editor.step.type')}</span>
        <WordChoice
          label={t('workflows.editor.step.type')}
          options={(['agent', 'shell', 'builtin'] as const).map(kind => ({
            value: kind,
            label: t(`workflows.editor.kinds.${kind}`),
          }))}
          value={node.kind}
          onChoose={kind => apply(source => setNodeKind(source, node.id, kind))}
        />
      </div>
      <StepNeeds workflow={workflow} node={node} apply={apply} />
      {node.kind === 'agent' && <AgentStep {...step} />}
      {node.kind === 'shell' && <ShellStep {...step} />}
      {node.kind === 'builtin' ? <DataStep {...step} /> : <AdvancedStep {...step} />}
    </>
  )
}

/**
 * What the parts for the different kinds share. Beside set there is apply, for a change that
 * touches more than one field.
 */
interface EditedStep {
  node: WorkflowNodeForm
  upstream: readonly string[]
  apply: ApplyEdit
  set: (field: WorkflowNodeField, value: string | number) => boolean
}

interface StepNameProps extends Pick<WorkflowStepInspectorProps, 'apply' | 'onRenamed'> {
  id: string
}

/** Unlike all other fields, it counts only when it is left: every name on the way would be one for all references. */
function StepName({ id, apply, onRenamed }: StepNameProps) {
  const { t } = useTranslator()
  // Null while nothing is typed, so that the field follows id. An empty text is a typed value and
  // stays visible until the field is left.
  const [typed, setTyped] = useState<string | null>(null)
  const rename = () => {
    const name = (typed ?? id).trim()
    // Cleared before the checks, so that after an unchanged, unfit or refused name the field shows
    // the old id again.
    setTyped(null)
    if (name === id || !isWorkflowName(name)) return
    // A refused rename must not reach the parent, which would then select an id that this step
    // does not have.
    if (apply(source => renameNode(source, id, name))) onRenamed(name)
  }

  return (
    <label className="field">
      <span>{t('workflows.editor.step.name')}</span>
      <input
        type="text"
        spellCheck={false}
        value={typed ?? id}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={({ key, nativeEvent, currentTarget }) => {
          // Enter only leaves the field, so the rename has one way in, through onBlur. While an
          // input method is composing, Enter confirms the composed text and must not end the edit.
          if (key === 'Enter' && !nativeEvent.isComposing) currentTarget.blur()
        }}
        onBlur={rename}
      />
    </label>
  )
}

function StepNeeds({
  workflow,
  node,
  apply,
}: Pick<WorkflowStepInspectorProps, 'workflow' | 'node' | 'apply'>) {
  const { t } = useTranslator()
  const { id, needs } = node
  // Present needs come first and stay listed even when they are no candidates, or they could not
  // be unticked. The set drops what is in both: the needs a and x with the candidates a and b give
  // a, x, b.
  const possible = [...new Set([...needs, ...dependencyCandidates(workflow, id)])]
  const toggle = (need: string) => {
    // Unticking keeps the order of the others, and ticking adds at the end: from a, b, unticking a
    // gives b, and ticking it again gives b, a.
    const changed = needs.includes(need) ? needs.filter(other => other !== need) : [...needs, need]
    apply(source => setNodeNeeds(source, id, changed))
  }

  return (
    <fieldset className="field workflow-step-needs">
      <span>{t('workflows.editor.step.runsAfter')}</span>
      {possible.length === 0 && <small>{t('workflows.editor.step.runsFirst')}</small>}
      {possible.map(need => (
        <label key={need}>
          <input type="checkbox" checked={needs.includes(need)} onChange={() => toggle(need)} />
          {need}
        </label>
      ))}
    </fieldset>
  )
}

/**
 * Provider and model change in a single edit. Two calls of set would both start from the same
 * text, and the second would bring back the old provider. If either step throws, neither change is
 * made.
 */
function AgentStep({ node, upstream, apply, set }: EditedStep) {
  const { t } = useTranslator()
  // Read only when a token is inserted, for the text and the cursor. The textarea is rendered
  // together with the token buttons, so the ref is filled by then.
  const prompt = useRef<HTMLTextAreaElement>(null)

  return (
    <>
      <WorkflowProviderChoice
        label={t('workflows.editor.step.agent')}
        value={node.provider}
        // One agent's models mean nothing to another.
        onChoose={provider =>
          apply(source =>
            setNodeField(setNodeField(source, node.id, 'provider', provider), node.id, 'model', ''),
          )
        }
      />
      <label className="field">
        <span>{t('workflows.editor.step.instructions')}</span>
        <textarea
          ref={prompt}
          rows={8}
          placeholder={t('workflows.editor.step.instructionsPlaceholder')}
          value={node.prompt}
          onChange={({ target }) => set('prompt', target.value)}
        />
      </label>
      <WorkflowOutputTokens
        upstream={upstream}
        onInsert={token => insertAtCursor(prompt.current!, token, text => set('prompt', text))}
      />
      <WorkflowPermissionSelect
        value={node.permission}
        onChange={permission => set('permission', permission)}
      />
      <WorkflowModelPicker
        provider={node.provider}
        value={node.model}
        onChange={model => set('model', model)}
      />
    </>
  )
}

/**
 * An empty interpreter is the choice of the plain shell, and describeNode then shows the command
 * without a prefix in the graph.
 */
function ShellStep({ node, upstream, set }: EditedStep) {
  const { t } = useTranslator()
  const command = useRef<HTMLTextAreaElement>(null)

  return (
    <>
      <label className="field">
        <span>{t('workflows.editor.step.command')}</span>
        <textarea
          ref={command}
          className="workflow-command"
          rows={6}
          spellCheck={false}
          lang="en"
          value={node.run}
          onChange={({ target }) => set('run', target.value)}
        />
        <small>
          <TranslatedText i18nKey="workflows.editor.step.commandHint" components={{ code: <code /> }} />
        </small>
      </label>
      <WorkflowOutputTokens
        upstream={upstream}
        onInsert={token => insertAtCursor(command.current!, token, text => set('run', text))}
      />
      <SelectField
        label={t('workflows.editor.step.runWith')}
        options={withOwnOption(
          [
            { value: '', label: t('workflows.editor.step.shell') },
            { value: 'python3', label: 'Python 3' },
            { value: 'node', label: 'Node.js' },
          ],
          node.interpreter,
        )}
        value={node.interpreter}
        onChange={interpreter => set('interpreter', interpreter)}
      />
    </>
  )
}

function DataStep({ node, set }: EditedStep) {
  const { t } = useTranslator()
  // An empty period means 24h. Picking 24h writes an empty text again, while 7d is written as it
  // is, so this default, the comparison in onChange and the one in describeNode must stay the
  // same.
  const since = node.since || '24h'

  return (
    <>
      <SelectField
        label={t('workflows.editor.step.data')}
        options={withOwnOption(
          [
            { value: 'quillfen.workspaces', label: t('workflows.editor.step.dataWorkspaces') },
            { value: 'quillfen.agent_history', label: t('workflows.editor.step.dataAgentHistory') },
          ],
          node.builtin,
        )}
        value={node.builtin}
        onChange={builtin => set('builtin', builtin)}
      />
      {node.builtin === 'quillfen.agent_history' && (
        <SelectField
          label={t('workflows.editor.step.period')}
          options={withOwnOption(
            [
              { value: '24h', label: t('workflows.editor.step.last24h') },
              { value: '7d', label: t('workflows.editor.step.last7d') },
              { value: '30d', label: t('workflows.editor.step.last30d') },
            ],
            since,
          )}
          value={since}
          hint={t('workflows.editor.step.periodHint')}
          onChange={period => set('since', period === '24h' ? '' : period)}
        />
      )}
    </>
  )
}

/**
 * Shown for agent and shell steps but not for builtin ones. The limits on the retries input do not
 * stop a typed number outside them, so the value also passes through numberBetween with the same 0
 * and 10. The 60m of the time limit is only a placeholder and is not written.
 */
function AdvancedStep({ node, set }: EditedStep) {
  const { t } = useTranslator()
  // The label is also the value written to the step, so two workspaces with the same label are one
  // choice here.
  const folders = useWorkspaceLabels().map(label => ({ value: label, label }))

  return (
    <details className="workflow-step-advanced">
      <summary className="row">
        <ChevronRight />
        {t('workflows.editor.step.advanced')}
      </summary>
      <SelectField
        label={t('workflows.editor.step.workingFolder')}
        options={withOwnOption(
          [{ value: '', label: t('workflows.editor.step.temporaryFolder') }, ...folders],
          node.workspace,
        )}
        value={node.workspace}
        onChange={workspace => set('workspace', workspace)}
      />
      <label className="field">
        <span>{t('workflows.editor.step.timeLimit')}</span>
        <input
          type="text"
          placeholder="60m"
          spellCheck={false}
          value={node.timeout}
          onChange={({ target }) => set('timeout', target.value)}
        />
      </label>
      <label className="field">
        <span>{t('workflows.editor.step.retries')}</span>
        <input
          type="number"
          min={0}
          max={10}
          value={node.retries}
          onChange={({ target }) => set('retries', numberBetween(0, 10, target.value))}
        />
      </label>
    </details>
  )
}

/**
 * The list is empty until the service has answered, and stays so if the request fails. It is asked
 * for once per mount, so a workspace added later is missing until the form is mounted anew.
 */
function useWorkspaceLabels(): readonly string[] {
  const [labels, setLabels] = useState<readonly string[]>([])
  useEffect(() => {
    // Keeps an answer that comes after the form has gone from setting its state.
    let isShown = true
    quilfen.workflow('context_workspaces').then(
      ({ workspaces }) => isShown && setLabels([...new Set(workspaces.map(({ label }) => label))]),
      // The step's own folder can still be seen and removed.
      () => {},
    )
    return () => {
      isShown = false
    }
  }, [])
  return labels
}

/** Whoever types then goes on behind it. In a field that nobody has been in yet, the end is the place. */
function insertAtCursor(field: HTMLTextAreaElement, token: string, set: (text: string) => void): void {
  const { value, selectionStart } = field
  // A start of 0 is ambiguous: with the focus in the field it is the user's cursor, and without it
  // the token goes to the end. Only the start of a selection counts, so selected text is kept and
  // not replaced.
  const place = selectionStart === 0 && document.activeElement !== field ? value.length : selectionStart
  // The new text must be in the textarea before the cursor is set, as a position beyond the old
  // text would be cut to its length. With "ab cd", the cursor at 3 and a token of 25 characters,
  // the cursor has to go to 28, but the old text ends at 5.
  flushSync(() => set(value.slice(0, place) + token + value.slice(place)))
  field.focus()
  field.setSelectionRange(place + token.length, place + token.length)
}
