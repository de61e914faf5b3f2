/*
 * Lets the user pick an agent's model from a loaded list, or type the id of another. The hook asks
 * loadAgentModels whenever the machine or provider changes, and the refresh button asks anew. Its
 * list, error and loading flag decide together with the value which options, text field and status
 * line appear. The value itself belongs to the parent and changes only through onChange.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { AgentModelList, WorkflowAgentProvider } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { RefreshButton } from '../../../kit/look/refresh-button'
import { AppSelect } from '../../../kit/popups/app-select'
import { machineId } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { formatRunTime } from '../words/time-words'
import { loadAgentModels } from './agent-models'
import './workflow-model-picker.css'

/**
 * Stands for the text field within the select and is never passed to onChange as a model.
 */
const CUSTOM_MODEL_VALUE = '__custom__'

const DEFAULT_LABELS = {
  claude: 'workflows.modelPicker.claudeDefault',
  codex: 'workflows.modelPicker.codexDefault',
  agy: 'workflows.modelPicker.agyDefault',
} as const

interface WorkflowModelPickerProps {
  provider: WorkflowAgentProvider
  /** Empty for the agent's own choice. */
  value: string
  onChange: (model: string) => void
}

export function WorkflowModelPicker({ provider, value, onChange }: WorkflowModelPickerProps) {
  const { t } = useTranslator()
  const { list, error, isLoading, refresh } = useAgentModels(provider)
  // Needed because choosing the other model leaves value as it was, which may be empty or in the
  // list, so value alone could not open the field.
  const [wantsOther, setWantsOther] = useState(false)
  const models = list?.models ?? []
  const model = models.find(({ id }) => id === value)
  // A value that the finished list lacks opens the field by itself. After a failed load the list
  // is empty, so any chosen model can still be edited by hand.
  const isOther = wantsOther || (value !== '' && !model && !isLoading)

  const choose = (choice: string) => {
    setWantsOther(choice === CUSTOM_MODEL_VALUE)
    if (choice !== CUSTOM_MODEL_VALUE) onChange(choice)
  }
  // The first match wins: loading, then an error, then the chosen model's description, and only
  // then the number of models found.
  const status = () => {
    if (isLoading) return t('workflows.modelPicker.finding')
    if (error !== null) return t('workflows.modelPicker.listFailed', { error })
    if (model?.description) return model.description
    if (!list) return null
    const found = { count: models.length, source: list.source }
    if (!list.fetchedAt) return t('workflows.modelPicker.models', found)
    return t('workflows.modelPicker.modelsUpdated', { ...found, time: formatRunTime(list.fetchedAt) })
  }

  return (
    <div className="field workflow-model-picker">
      <span>{t('workflows.modelPicker.model')}</span>
      <div>
        <AppSelect
          ariaLabel={t('workflows.modelPicker.model')}
          options={[
            { value: '', label: t(DEFAULT_LABELS[provider]) },
            ...models.map(({ id, name }) => ({ value: id, label: name === id ? id : `${name} · ${id}` })),
            // Until the list is there, nobody knows whether it has the chosen one.
            ...(isLoading && value && !model ? [{ value, label: value }] : []),
            { value: CUSTOM_MODEL_VALUE, label: t('workflows.modelPicker.otherModel') },
          ]}
          value={isOther ? CUSTOM_MODEL_VALUE : value}
          disabled={isLoading && !list}
          onChange={choose}
        />
        <RefreshButton
          label={t('workflows.modelPicker.refresh')}
          title={t('workflows.modelPicker.refreshHint')}
          refreshing={isLoading}
          onRefresh={refresh}
        />
      </div>
      {isOther && (
        <input
          type="text"
          aria-label={t('workflows.modelPicker.modelId')}
          placeholder={t('workflows.modelPicker.modelId')}
          spellCheck={false}
          // biome-ignore lint/a11y/noAutofocus: the user has just asked for this field
          autoFocus={wantsOther}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
      <small>{status()}</small>
    </div>
  )
}

interface LoadedModels {
  list: AgentModelList | null
  error: string | null
  isLoading: boolean
}

/** An answer that a newer question has overtaken may be about another agent. */
function useAgentModels(provider: WorkflowAgentProvider): LoadedModels & { refresh: () => void } {
  const machine = useShell(machineId)
  const [state, setState] = useState<LoadedModels>({ list: null, error: null, isLoading: true })
  const newest = useRef(0)
  const load = async (refresh: boolean) => {
    // If claude is asked as 1 and codex as 2, an answer to 1 that arrives last finds 2 in newest
    // and is dropped.
    const loading = ++newest.current
    // The former list stays during a refresh, which keeps the select enabled.
    setState(({ list }) => ({ list, error: null, isLoading: true }))
    let loaded: LoadedModels
    try {
      loaded = { list: await loadAgentModels(machine, provider, refresh), error: null, isLoading: false }
    } catch (failure) {
      loaded = { list: null, error: shownErrorMessage(failure), isLoading: false }
    }
    if (loading === newest.current) setState(loaded)
  }
  // As an effect event it sees the current machine and provider, although load is a new function
  // at every render.
  const loadFirst = useEffectEvent(() => load(false))
  // biome-ignore lint/correctness/useExhaustiveDependencies: each has a list of its own
  useEffect(() => void loadFirst(), [machine, provider])
  // Passing true gets past the answer that loadAgentModels has kept.
  return { ...state, refresh: () => void load(true) }
}
