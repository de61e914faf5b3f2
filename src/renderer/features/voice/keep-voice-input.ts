import { cancelTranscription, deleteModel, submitTranscription } from './dictation'
import { followInstalledModel } from './speech-model'
import { transcription } from './transcription-store'

/** Comes before everything else that hears keys: none of it may see the ones that end a dictation. */
export function keepVoiceInput(): () => void {
  const stopFollowing = followInstalledModel(deleteModel)
  addEventListener('keydown', followKey, true)
  return () => {
    stopFollowing()
    removeEventListener('keydown', followKey, true)
  }
}

/** Held down, a key that ended a dictation repeats, and the terminal would take that for presses of its own. */
let takenKey: string | undefined

function followKey(press: KeyboardEvent): void {
  if (!press.repeat) takenKey = endDictation(press) ? press.key : undefined
  if (press.key !== takenKey) return
  press.preventDefault()
  press.stopImmediatePropagation()
}

function endDictation(press: KeyboardEvent): boolean {
  const { sessionState } = transcription.getState()
  const isHeldWith = press.metaKey || press.ctrlKey || press.altKey || press.shiftKey
  if (sessionState === 'idle' || isHeldWith) return false
  if (press.key === 'Escape') cancelTranscription()
  else if (press.key === 'Enter' && sessionState === 'recording') void submitTranscription()
  else return false
  return true
}
