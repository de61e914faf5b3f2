/** A sample is a number from -1 to 1. There is one channel. */
export const TRANSCRIPTION_SAMPLE_RATE = 16_000

/** The files of the model, as its hub and the cache name them. */
export const TRANSCRIPTION_MODEL = 'onnx-community/whisper-small'

export interface SpeechToTranscribe {
  audio: Float32Array<ArrayBuffer>
  /** Null to find it out from the speech. */
  language: string | null
  /** Names and terms that may occur. */
  vocabulary: string
}

export type TranscriptionWork = { type: 'load' } | ({ type: 'transcribe' } & SpeechToTranscribe)

/** Requests may overlap. Each is answered under its id. */
export type TranscriptionWorkerRequest = { id: number } & TranscriptionWork

export type TranscriptionWorkerReply =
  | { id: number; type: 'loaded' }
  | { id: number; type: 'result'; text: string }
  | { id: number; type: 'error'; message?: string }
  /** Of the download, from 0 to 100. */
  | { type: 'progress'; progress: number }
