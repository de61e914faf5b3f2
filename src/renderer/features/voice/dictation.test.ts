/*
 * Runs a dictation through the real `dictation` module, with the microphone, the recorder, the
 * speech model and the typing mocked, and switches machines halfway.
 */
import { expect, test, vi } from 'vitest'
import { shell } from '../../model/state/shell-store'
import { submitTranscription, toggleTranscription } from './dictation'
import { insertTranscription } from './insert-transcription'
import { transcribe } from './speech-model'
import { transcription } from './transcription-store'

vi.mock('./insert-transcription')
vi.mock('./microphones', () => ({
  openMicrophone: async () => ({ getAudioTracks: () => [new EventTarget()] }),
}))
vi.mock('./recording', () => ({
  startRecording: () => ({ keep: async () => new Blob(['speech']) }),
  // Has to be longer than the least length `recognise` accepts, or the dictation would fail before
  // `transcribe` is called.
  decodeRecordingToMono16k: async () => new Float32Array(16_000),
}))
vi.mock('./speech-model')

test('speech that was meant for one machine waits when the window shows another one by then', async () => {
  vi.stubGlobal('quilfen', { requestMicrophoneAccess: async () => true })
  vi.stubGlobal('dispatchEvent', () => {})
  transcription.setState({ installed: true })
  toggleTranscription()
  // `toggleTranscription` does not hand back its promise, and submitting without a recording does
  // nothing, so the test waits for the state.
  await vi.waitFor(() => expect(transcription.getState().sessionState).toBe('recording'))
  vi.mocked(transcribe).mockImplementation(async () => {
    // The switch falls between submitting, when the machine is noted, and typing, when it is
    // checked.
    shell.setState({ activeConnectionId: 'another' })
    return 'hello world'
  })
  await submitTranscription()
  expect(insertTranscription).not.toHaveBeenCalled()
  expect(transcription.getState().untypedText).toBe('hello world')
})
