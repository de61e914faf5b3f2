import { featureStore } from '../../model/state/feature-store'

/** What a meter shows without sound: one for each of its bars. */
export const SILENT_LEVELS: readonly number[] = Array(18).fill(0.12)

/** Voice input in this window, with the model that it needs. */
interface TranscriptionState {
  /** The model has been downloaded on this computer. */
  installed: boolean
  modelState: 'idle' | 'loading' | 'ready' | 'error'
  /** Of the model's download, from 0 to 100. */
  progress: number
  sessionState: 'idle' | 'recording' | 'transcribing' | 'error'
  levels: readonly number[]
  recordingElapsedMs: number
  /** What is going on, or what has failed. */
  message: string | null
  /** What was said, when no terminal could take it. */
  untypedText: string | null
}

export const transcription = featureStore<TranscriptionState>(() => ({
  installed: false,
  modelState: 'idle',
  progress: 0,
  sessionState: 'idle',
  levels: SILENT_LEVELS,
  recordingElapsedMs: 0,
  message: null,
  untypedText: null,
}))

export const useTranscription = transcription.use
