/*
 * Lays out the settings of voice input, from the speech model and the microphone to the language,
 * the vocabulary and a note on the shortcut. The transcription store tells how the model is doing,
 * and preferences hold what the user has chosen. A download reports back only by way of the store,
 * which loadModel writes and these rows read. Its failure appears through ModalError, whereas
 * failures of deleting the model or asking for the microphone go to showSettingsFailure.
 */
import { Download, Trash2 } from 'lucide-react'
import { useEffect } from 'react'
import { TRANSCRIPTION_LANGUAGE_OPTIONS } from '../../../domain/preferences/preference-options'
import { ModalError } from '../../kit/dialogs/modal-error'
import { withOwnKeys } from '../../kit/keys/shortcut-label'
import { TranslatedText } from '../../kit/localization/translated-text'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { Meter } from '../../kit/look/meter'
import { AppSelect } from '../../kit/popups/app-select'
import { usePreference } from '../settings/edit-preferences'
import { type Choice, useSettingLabel } from '../settings/rows/setting-fields'
import { SettingRow } from '../settings/rows/setting-rows'
import { showSettingsFailure } from '../settings/settings-store'
import { deleteModel } from './dictation'
import { followMicrophones, microphones, requestMicrophoneAccess } from './microphones'
import { loadModel } from './speech-model'
import { useTranscription } from './transcription-store'
import './transcribe-settings.css'

export function TranscribeSettings() {
  const { t } = useTranslator()
  // The store has a single message for model and dictation alike, so it counts as the model's
  // failure only while modelState is 'error'.
  const failure = useTranscription(({ modelState, message }) => (modelState === 'error' ? message : null))
  const languages = TRANSCRIPTION_LANGUAGE_OPTIONS.map(({ value, labelKey }) => ({
    value,
    label: t(labelKey),
  }))

  // Hooks are called inside this markup, so no early return may come before it and those elements
  // may not be put under a condition.
  return (
    <>
      <ModelRow />
      <MicrophoneRow />
      <ModalError text={failure} />
      <SettingRow id="transcribe.language">
        <AppSelect
          ariaLabel={useSettingLabel('transcribe.language')}
          options={languages}
          {...usePreference('transcriptionLanguage')}
        />
      </SettingRow>
      <VocabularyField />
      <p className="transcribe-note" data-setting-id="transcribe.shortcut">
        <strong>{useSettingLabel('transcribe.shortcut')}</strong>{' '}
        <TranslatedText i18nKey="settings.transcribe.shortcutDescription" components={{ kbd: <OwnKey /> }} />
      </p>
    </>
  )
}

/**
 * Being installed outlasts being in memory: when releaseModel sets modelState back to 'idle' after
 * five minutes without use, the status goes from ready to downloaded. While the model loads both
 * buttons are disabled; otherwise installed decides which one of them works.
 */
function ModelRow() {
  const { t } = useTranslator()
  const installed = useTranscription(({ installed }) => installed)
  const state = useTranscription(({ modelState }) => modelState)
  // Rounded down, so 99.7 shows as 99 and 100 does not appear before it is reached.
  const progress = useTranscription(({ progress }) => Math.floor(progress))
  const isLoading = state === 'loading'
  const label = useSettingLabel('transcribe.model')
  const download = () => {
    // What fails is left in the state, and shown below.
    loadModel().catch(() => {})
  }

  return (
    <SettingRow id="transcribe.model" description={t('settings.transcribe.modelDescription')}>
      <div className="transcribe-controls">
        <span className="speech-model-status" role="status">
          {isLoading && t('settings.transcribe.modelStatus.downloading', { progress })}
          {state === 'ready' && t('settings.transcribe.modelStatus.ready')}
          {!isLoading &&
            state !== 'ready' &&
            t(`settings.transcribe.modelStatus.${installed ? 'downloaded' : 'notDownloaded'}`)}
          {isLoading && <Meter label={label} percent={progress} />}
        </span>
        <IconButton
          label={t('settings.transcribe.downloadModelLabel')}
          title={t('settings.transcribe.downloadModel')}
          disabled={installed || isLoading}
          onClick={download}
        >
          <Download />
        </IconButton>
        <IconButton
          label={t('settings.transcribe.deleteModelLabel')}
          title={t('settings.transcribe.deleteModel')}
          disabled={!installed || isLoading}
          onClick={() => deleteModel().catch(showSettingsFailure)}
        >
          <Trash2 />
        </IconButton>
      </div>
    </SettingRow>
  )
}

function MicrophoneRow() {
  const { t } = useTranslator()
  // An empty list is not the same as none: [] gives the text for no microphone and still a choice,
  // while a missing list leaves out both.
  const inputs = microphones.use(({ list }) => list)
  const available = (count: number) =>
    count > 0
      ? t('settings.transcribe.microphonesAvailable', { count })
      : t('settings.transcribe.noMicrophone')
  useEffect(followMicrophones, [])

  return (
    <SettingRow id="transcribe.microphone" description={inputs ? available(inputs.length) : undefined}>
      <div className="transcribe-controls">
        {inputs && <MicrophoneChoice inputs={inputs} />}
        <button
          type="button"
          className="button"
          onClick={() => requestMicrophoneAccess().catch(showSettingsFailure)}
        >
          {t('settings.transcribe.allowAndRefresh')}
        </button>
      </div>
    </SettingRow>
  )
}

function MicrophoneChoice({ inputs }: { inputs: readonly MediaDeviceInfo[] }) {
  const { t } = useTranslator()
  const choice = usePreference('transcriptionMicrophoneId')
  // The browser may list a device with the id 'default' itself, which would give two options one
  // value, so it is filtered out. Numbers count what remains: after 'default' and a labelled
  // device, one without a label becomes number 2. Labels are empty until the user has allowed the
  // microphone.
  const options: Choice<string>[] = [
    { value: 'default', label: t('settings.transcribe.systemDefaultMicrophone') },
    ...inputs
      .filter(({ deviceId }) => deviceId !== 'default')
      .map(({ deviceId, label }, index) => ({
        value: deviceId,
        label: label || t('settings.transcribe.numberedMicrophone', { index: index + 1 }),
      })),
  ]
  // A chosen microphone that is not in the list keeps its place as second option: with 'a' chosen
  // and only 'b' there, the values are 'default', 'a', 'b'. The select can then still show the
  // stored choice, and the preference stays untouched.
  if (!options.some(({ value }) => value === choice.value)) {
    options.splice(1, 0, { value: choice.value, label: t('settings.transcribe.unavailableMicrophone') })
  }

  return <AppSelect ariaLabel={useSettingLabel('transcribe.microphone')} options={options} {...choice} />
}

function VocabularyField() {
  const { t } = useTranslator()
  // The preference is changed at every edit, without a step to save it. The maxLength below limits
  // what is typed, not a longer value already stored.
  const { value, onChange } = usePreference('transcriptionVocabulary')

  return (
    <label className="field" data-setting-id="transcribe.vocabulary">
      <span>{useSettingLabel('transcribe.vocabulary')}</span>
      <textarea
        rows={3}
        maxLength={4000}
        placeholder={t('settings.transcribe.vocabularyPlaceholder')}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
      <small>{t('settings.transcribe.vocabularyHint')}</small>
    </label>
  )
}

/**
 * The element handed to TranslatedText has no children of its own, so the default makes sure that
 * withOwnKeys gets a string.
 */
function OwnKey({ children = '' }: { children?: string }) {
  return <kbd>{withOwnKeys(children)}</kbd>
}
