import { type AutomaticSpeechRecognitionPipeline, env, pipeline, Tensor } from '@huggingface/transformers'
import runtimeScript from 'onnxruntime-web/ort-wasm-simd-threaded.mjs?url'
import runtime from 'onnxruntime-web/ort-wasm-simd-threaded.wasm?url'
import {
  type SpeechToTranscribe,
  TRANSCRIPTION_MODEL,
  TRANSCRIPTION_SAMPLE_RATE,
} from './transcription-messages'

export type Recognizer = (speech: SpeechToTranscribe) => Promise<string>

/** What the model hears at once. */
const WINDOW_SECONDS = 30
const OVERLAP_SECONDS = 5
const MOST_VOCABULARY_TOKENS = 200

/** The marks of Whisper after which it writes down the speech. The language stands between the two. */
const START = 'startoftranscript'
const TASK = ['transcribe', 'notimestamps']

/** Takes the model from the browser's cache, or downloads it into that. */
export async function loadRecognizer(onProgress: (percent: number) => void): Promise<Recognizer> {
  // Without these it would run scripts from another host, or from a blob.
  env.backends.onnx.wasm!.wasmPaths = { mjs: runtimeScript, wasm: runtime }
  env.useWasmCache = false
  env.remoteHost = import.meta.env.VITE_MODEL_HUB
  const recognizer = await pipeline('automatic-speech-recognition', TRANSCRIPTION_MODEL, {
    dtype: 'q4',
    device: 'wasm',
    progress_callback: news => {
      if (news.status === 'progress_total') onProgress(news.progress)
    },
  })
  leaveOutPrompt(recognizer)
  return async ({ audio, language, vocabulary }) => {
    const spoken = language ?? (await detectLanguage(recognizer, audio))
    const results = await recognizer(audio, {
      chunk_length_s: WINDOW_SECONDS,
      stride_length_s: OVERLAP_SECONDS,
      decoder_input_ids: [
        ...vocabularyTokens(recognizer, vocabulary),
        ...marks(recognizer, START, spoken, ...TASK),
      ],
    } as object)
    return [results]
      .flat()
      .map(({ text }) => text)
      .join(' ')
      .trim()
  }
}

/** The library takes speech for English unless it is told the language. */
async function detectLanguage(
  { model, processor }: AutomaticSpeechRecognitionPipeline,
  audio: Float32Array,
): Promise<string> {
  const { input_features } = await processor!(audio.subarray(0, WINDOW_SECONDS * TRANSCRIPTION_SAMPLE_RATE))
  const { lang_to_id, decoder_start_token_id } = model.generation_config as unknown as {
    lang_to_id: Record<string, number>
    decoder_start_token_id: number
  }
  const start = new Tensor('int64', [BigInt(decoder_start_token_id)], [1, 1])
  const { logits } = await model({ input_features, decoder_input_ids: start })
  const [likeliest] = Object.entries(lang_to_id).reduce((best, next) =>
    logits.data[next[1]] > logits.data[best[1]] ? next : best,
  )
  return likeliest.slice('<|'.length, -'|>'.length)
}

/** Whisper takes the vocabulary for what was said before. */
function vocabularyTokens(recognizer: AutomaticSpeechRecognitionPipeline, vocabulary: string): number[] {
  if (!vocabulary) return []
  const tokens = recognizer.tokenizer.encode(` ${vocabulary}`, { add_special_tokens: false })
  return [...marks(recognizer, 'startofprev'), ...tokens.slice(-MOST_VOCABULARY_TOKENS)]
}

/** The library would return the vocabulary as spoken text. */
function leaveOutPrompt({ model }: AutomaticSpeechRecognitionPipeline): void {
  const generate = model.generate.bind(model)
  model.generate = async options => {
    const given = (options as unknown as { decoder_input_ids: number[] }).decoder_input_ids
    const vocabularyLength = given.length - [START, 'language', ...TASK].length
    const written = (await generate(options)) as Tensor
    return written.slice(null, [vocabularyLength, Number.MAX_SAFE_INTEGER])
  }
}

function marks({ tokenizer }: AutomaticSpeechRecognitionPipeline, ...names: string[]): number[] {
  return tokenizer.convert_tokens_to_ids(names.map(name => `<|${name}|>`))
}
