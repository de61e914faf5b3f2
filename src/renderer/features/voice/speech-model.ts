import { shownErrorMessage } from '../../../domain/error-message'
import { t } from '../../../locales/i18n'
import { transcription } from './transcription-store'
import { type SpeechToTranscribe, TRANSCRIPTION_MODEL } from './worker/transcription-messages'
import { TranscriptionWorkerClient } from './worker/transcription-worker-client'

const TRANSCRIPTION_MODEL_INSTALLED_KEY = 'quilfen.transcription.whisper-small-q4.installed-v1'

/** In which the speech library keeps what it downloads. */
const MODEL_CACHE = 'transformers-cache'

/** The model takes several hundred megabytes of memory. */
const TRANSCRIPTION_IDLE_UNLOAD_MS = 300_000

let client: TranscriptionWorkerClient | undefined
let idleTimer: ReturnType<typeof setTimeout> | undefined

/** Other windows may download and delete the model, too. */
export function followInstalledModel(onDeleted: () => void): () => void {
  const read = () => {
    const wasInstalled = transcription.getState().installed
    const installed = localStorage.getItem(TRANSCRIPTION_MODEL_INSTALLED_KEY) === 'true'
    transcription.setState({ installed })
    if (wasInstalled && !installed) onDeleted()
  }
  read()
  addEventListener('storage', read)
  return () => removeEventListener('storage', read)
}

/** Downloads the model if it is not on this computer. A failure is also left in the state. */
export async function loadModel(): Promise<void> {
  if (transcription.getState().modelState === 'ready') return
  const worker = startedClient()
  transcription.setState({ modelState: 'loading', progress: 0 })
  try {
    await worker.load()
  } catch (failure) {
    const message = shownErrorMessage(failure) || t('shell.transcription.downloadFailed')
    if (worker === client) {
      releaseModel()
      transcription.setState({ modelState: 'error', message })
      // A damaged file would be taken from the cache again at every further try.
      if (!transcription.getState().installed) await removeFiles()
    }
    throw new Error(message, { cause: failure })
  }
  localStorage.setItem(TRANSCRIPTION_MODEL_INSTALLED_KEY, 'true')
  transcription.setState({ installed: true, modelState: 'ready', progress: 100 })
  releaseModelWhenIdle()
}

export async function transcribe(speech: SpeechToTranscribe): Promise<string> {
  const worker = startedClient()
  try {
    return await worker.transcribe(speech)
  } catch (failure) {
    // One that has run out of memory would fail at everything that follows.
    if (worker === client) releaseModel()
    throw failure
  }
}

export function keepModel(): void {
  clearTimeout(idleTimer)
}

export function releaseModelWhenIdle(): void {
  clearTimeout(idleTimer)
  idleTimer = setTimeout(() => {
    const { modelState, sessionState } = transcription.getState()
    const isIdle = sessionState === 'idle' || sessionState === 'error'
    if (modelState === 'ready' && isIdle) releaseModel()
  }, TRANSCRIPTION_IDLE_UNLOAD_MS)
}

export async function removeModel(): Promise<void> {
  keepModel()
  releaseModel()
  await removeFiles()
  localStorage.removeItem(TRANSCRIPTION_MODEL_INSTALLED_KEY)
  transcription.setState({ installed: false })
}

async function removeFiles(): Promise<void> {
  const cache = await caches.open(MODEL_CACHE)
  for (const request of await cache.keys()) {
    if (decodedAddress(request.url).includes(TRANSCRIPTION_MODEL)) await cache.delete(request)
  }
}

function startedClient(): TranscriptionWorkerClient {
  client ??= new TranscriptionWorkerClient(progress => transcription.setState({ progress }))
  return client
}

/** Memory that the model has taken is given back only by the end of its worker. */
function releaseModel(): void {
  client?.dispose()
  client = undefined
  transcription.setState({ modelState: 'idle', progress: 0 })
}

function decodedAddress(address: string): string {
  try {
    return decodeURIComponent(address)
  } catch {
    return address
  }
}
