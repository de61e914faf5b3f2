/*
 * Turns messages to and from a worker into promises. Each request gets a number under which its
 * promise waits, and the reply with that number settles it, so answers may come in any order.
 * Progress belongs to no request and goes straight to the callback. A disposed client answers
 * nothing more, so its owner has to make a new one.
 */
import { t } from '../../../../locales/i18n'
import type {
  SpeechToTranscribe,
  TranscriptionWork,
  TranscriptionWorkerReply,
} from './transcription-messages'
import TranscriptionWorker from './transcription-worker?worker'

interface Answer {
  resolve: (text: string) => void
  reject: (failure: Error) => void
}

/** Recognises speech beside the page's own thread. Its model stays in memory until it is disposed of. */
export class TranscriptionWorkerClient {
  readonly #worker = new TranscriptionWorker()
  readonly #waiting = new Map<number, Answer>()
  #lastId = 0

  constructor(onProgress: (percent: number) => void) {
    this.#worker.addEventListener('message', ({ data }: MessageEvent<TranscriptionWorkerReply>) => {
      if (data.type === 'progress') onProgress(data.progress)
      else this.#settle(data)
    })
    // Its script is gone when the application has been replaced below a running window.
    this.#worker.addEventListener('error', () => this.#rejectAll(t('shell.transcription.failed')))
  }

  async load(): Promise<void> {
    await this.#ask({ type: 'load' })
  }

  /** Takes the samples away from the caller. */
  transcribe(speech: SpeechToTranscribe): Promise<string> {
    return this.#ask({ type: 'transcribe', ...speech }, [speech.audio.buffer])
  }

  dispose(): void {
    this.#worker.terminate()
    this.#rejectAll(t('shell.transcription.unloaded'))
  }

  #ask(work: TranscriptionWork, transferred: Transferable[] = []): Promise<string> {
    const id = ++this.#lastId
    // Posting comes first: if it throws, no entry is left waiting. The reply cannot overtake the
    // entry, as it arrives in a later task.
    this.#worker.postMessage({ id, ...work }, transferred)
    return new Promise((resolve, reject) => this.#waiting.set(id, { resolve, reject }))
  }

  #settle(reply: Exclude<TranscriptionWorkerReply, { type: 'progress' }>): void {
    const answer = this.#waiting.get(reply.id)
    this.#waiting.delete(reply.id)
    // A 'loaded' reply resolves to '', which load discards. A reply that nobody waits for is
    // ignored.
    if (reply.type === 'error') answer?.reject(new Error(reply.message))
    else answer?.resolve(reply.type === 'result' ? reply.text : '')
  }

  #rejectAll(message: string): void {
    for (const answer of this.#waiting.values()) answer.reject(new Error(message))
    this.#waiting.clear()
  }
}
