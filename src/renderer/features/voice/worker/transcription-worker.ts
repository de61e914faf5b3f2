/*
 * Answers requests inside the worker by running them through one shared recognizer. The first
 * request starts the load, whatever its type, and later ones await the same promise. Each gets one
 * reply under its id, while progress is sent without one.
 */
import { shownErrorMessage } from '../../../../domain/error-message'
import { loadRecognizer, type Recognizer } from './recognizer'
import type { TranscriptionWorkerReply, TranscriptionWorkerRequest } from './transcription-messages'
import { trustOwnScripts } from './trust-own-scripts'

trustOwnScripts()
/** All requests share one load. */
let loading: Promise<Recognizer> | undefined

addEventListener('message', ({ data }: MessageEvent<TranscriptionWorkerRequest>) =>
  onTranscriptionRequest(data),
)

async function onTranscriptionRequest(request: TranscriptionWorkerRequest): Promise<void> {
  const { id } = request
  try {
    // A failed load is kept as well, so further requests fail alike until speech-model disposes of
    // this worker and starts another.
    loading ??= loadRecognizer(progress => reply({ type: 'progress', progress }))
    const transcribe = await loading
    if (request.type === 'load') reply({ id, type: 'loaded' })
    else reply({ id, type: 'result', text: await transcribe(request) })
  } catch (failure) {
    // The browser's own words for a lost connection are not for people.
    const message = failure instanceof TypeError ? undefined : shownErrorMessage(failure)
    reply({ id, type: 'error', message })
  }
}

function reply(message: TranscriptionWorkerReply): void {
  postMessage(message)
}
