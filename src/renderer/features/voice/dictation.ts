import { shownErrorMessage } from '../../../domain/error-message'
import { TRANSCRIPTION_MAX_RECORDING_MS } from '../../../domain/voice/transcription-timing'
import { t } from '../../../locales/i18n'
import { returnKeyboard } from '../../model/selection/leaf-keyboard'
import { answerAfterTyping } from '../../model/selection/typing-pause'
import { shell } from '../../model/state/shell-store'
import { refusalWhenLeft } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { insertTranscription, requireTerminal } from './insert-transcription'
import { closeMicrophone, microphoneFailure, openMicrophone } from './microphones'
import { decodeRecordingToMono16k, type Recording, startRecording } from './recording'
import { keepModel, loadModel, releaseModelWhenIdle, removeModel, transcribe } from './speech-model'
import { SILENT_LEVELS, transcription } from './transcription-store'
import { TRANSCRIPTION_SAMPLE_RATE } from './worker/transcription-messages'

/** A quarter of a second. */
const LEAST_SAMPLES = TRANSCRIPTION_SAMPLE_RATE / 4

/** Stands for the dictation under way. Work that was begun for an earlier one ends silently. */
let current: symbol | undefined
let recording: Recording | undefined
let clock: ReturnType<typeof setTimeout> | undefined

/** Starts a dictation, or cancels the one that is under way. One that no terminal could take is typed first. */
export function toggleTranscription(): void {
  const { sessionState, untypedText } = transcription.getState()
  if (untypedText !== null) void typeDictated(untypedText)
  else if (sessionState === 'idle' || sessionState === 'error') void startTranscription()
  else cancelTranscription()
}

async function startTranscription(): Promise<void> {
  const { installed, modelState } = transcription.getState()
  if (!installed) {
    transcription.setState({ sessionState: 'error', message: t('shell.transcription.downloadFirst') })
    return
  }
  const isCurrent = beginStep()
  keepModel()
  transcription.setState({
    sessionState: 'transcribing',
    recordingElapsedMs: 0,
    message: t(
      modelState === 'ready' ? 'shell.transcription.preparingMicrophone' : 'shell.transcription.loadingModel',
    ),
  })
  try {
    // Better now than after a speech of ten minutes.
    requireTerminal()
    if (!(await quilfen.requestMicrophoneAccess())) throw new DOMException('', 'NotAllowedError')
    await loadModel()
    if (!isCurrent()) return
    const stream = await openMicrophone(shell.getState().preferences.transcriptionMicrophoneId)
    if (!isCurrent()) {
      closeMicrophone(stream)
      return
    }
    recording = startRecording(stream, levels => transcription.setState({ levels }))
    // It has been unplugged. What was said until then is kept, and the rest not spoken in vain.
    stream.getAudioTracks()[0]!.addEventListener('ended', submitTranscription)
    transcription.setState({ sessionState: 'recording', message: null })
    followClock(performance.now())
  } catch (failure) {
    const message = microphoneFailure(failure) || shownErrorMessage(failure)
    if (isCurrent()) fail(message || t('shell.transcription.microphoneFailed'))
  }
}

/** Ends the recording, and types what was said into the terminal. */
export async function submitTranscription(): Promise<void> {
  if (!recording) return
  const kept = recording.keep()
  const isCurrent = beginStep()
  const refuseWhenLeft = refusalWhenLeft()
  keepModel()
  const isAtLimit = transcription.getState().recordingElapsedMs === TRANSCRIPTION_MAX_RECORDING_MS
  transcription.setState({
    sessionState: 'transcribing',
    message: t(isAtLimit ? 'shell.transcription.limitReached' : 'shell.transcription.transcribing'),
  })
  try {
    const text = await answerAfterTyping(kept.then(recognise))
    if (!isCurrent()) return
    if (!text) throw new Error(t('shell.transcription.noSpeech'))
    await typeDictated(text, refuseWhenLeft)
  } catch (failure) {
    if (isCurrent()) fail(shownErrorMessage(failure) || t('shell.transcription.failed'))
  }
}

/** A text that cannot be typed is kept for another try: its terminal, or its machine, may have gone meanwhile. */
export async function typeDictated(text: string, refuseWhenLeft = refusalWhenLeft()): Promise<void> {
  const isCurrent = beginStep()
  transcription.setState({ sessionState: 'transcribing' })
  try {
    refuseWhenLeft()
    await insertTranscription(text)
    if (isCurrent()) endTranscription()
  } catch (failure) {
    if (!isCurrent()) return
    transcription.setState({ untypedText: text })
    fail(shownErrorMessage(failure))
  }
}

export function cancelTranscription(): void {
  recording?.discard()
  beginStep()
  endTranscription()
}

/** Also gives up a dictation, which could not go on without the model. */
export async function deleteModel(): Promise<void> {
  cancelTranscription()
  await removeModel()
}

async function recognise(recorded: Blob): Promise<string> {
  // One that has only just begun holds nothing at all, and could not be decoded.
  const audio = recorded.size > 0 && (await decodeRecordingToMono16k(recorded))
  if (!audio || audio.length < LEAST_SAMPLES) throw new Error(t('shell.transcription.tooShort'))
  const { transcriptionLanguage, transcriptionVocabulary } = shell.getState().preferences
  return transcribe({
    audio,
    language: transcriptionLanguage === 'auto' ? null : transcriptionLanguage,
    vocabulary: transcriptionVocabulary.trim(),
  })
}

/** Leaves behind what went on before. Tells later whether the user still waits for this. */
function beginStep(): () => boolean {
  const step = Symbol()
  current = step
  recording = undefined
  clearTimeout(clock)
  transcription.setState({ levels: SILENT_LEVELS, untypedText: null })
  return () => current === step
}

function endTranscription(): void {
  transcription.setState({ sessionState: 'idle', recordingElapsedMs: 0, message: null })
  returnKeyboard()
  releaseModelWhenIdle()
}

function fail(message: string): void {
  transcription.setState({ sessionState: 'error', message })
  releaseModelWhenIdle()
  showErrorToast(t('app.transcription.failed'), message)
}

/** Tells the time of the recording, and ends it at the limit. */
function followClock(startedAt: number): void {
  const recordingElapsedMs = Math.min(performance.now() - startedAt, TRANSCRIPTION_MAX_RECORDING_MS)
  transcription.setState({ recordingElapsedMs })
  const leftMs = TRANSCRIPTION_MAX_RECORDING_MS - recordingElapsedMs
  if (leftMs > 0) clock = setTimeout(followClock, Math.min(1000, leftMs), startedAt)
  else void submitTranscription()
}
