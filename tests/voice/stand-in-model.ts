/*
 * Builds the files of a tiny speech model in memory: two ONNX graphs, encoded with the schema that
 * onnxruntime-web brings along, and the JSON settings beside them. Both sides take their token ids
 * from the one list TOKENS, so the graphs, the tokenizer and the generation settings agree. The
 * encoder reduces the sound to one number, and the decoder picks the next token from small score
 * tables, switched on or off by that number.
 */
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

/**
 * A model with Whisper's files, inputs and outputs, and without its knowledge: it tells sound from silence, takes
 * every sound for German, and answers by the language and the vocabulary that it is given.
 */
export function standInModel(): Record<string, Buffer> {
  return { ...onnxFiles(), ...settingFiles() }
}

const require = createRequire(import.meta.url)
/**
 * The entry that is resolved lies one folder deep in the package, so the second dirname gives the
 * package itself, from where the schema is reached by its path.
 */
const runtimeFolder = dirname(dirname(require.resolve('onnxruntime-web')))
const { onnx } = require(join(runtimeFolder, 'lib/onnxjs/ort-schema/protobuf/onnx.js'))

/**
 * Ġ is how a byte-level tokenizer writes a blank. With no merges in the tokenizer, a vocabulary is
 * split into single characters, which is why the letters and the Q are here.
 */
const WORDS = ['Ġhello', 'Ġhallo', 'Ġworld', 'ĠQuillfen', 'Ġ', ...'abcdefghijklmnopqrstuvwxyzQ']
const MARKS = ['endoftext', 'startoftranscript', 'en', 'de', 'transcribe', 'startofprev', 'notimestamps']
const TOKENS = [...WORDS, ...MARKS.map(mark => `<|${mark}|>`)]
/**
 * Marks are given without their brackets: id('de') looks for <|de|>. The 32 words come first, so
 * the marks have the ids from 32 to 38.
 */
const id = (name: string) => TOKENS.indexOf(MARKS.includes(name) ? `<|${name}|>` : name)

const FLOAT = 1
const INT64 = 7
const PAST = ['decoder.key', 'decoder.value', 'encoder.key', 'encoder.value']

/**
 * ReduceMax without axes takes the peak of the whole input but keeps its three dimensions, so the
 * state comes out as the [1, 1, 1] that the decoder expects.
 */
function onnxFiles(): Record<string, Buffer> {
  // The features of silence are -1.5 throughout, so the state is 0 for silence and 1 for sound.
  const encoder = model({
    input: [value('input_features', FLOAT, [1, 80, 3000])],
    output: [value('last_hidden_state', FLOAT, [1, 1, 1])],
    initializer: [floats('zero', [], [0])],
    node: [
      node('ReduceMax', ['input_features'], 'peak'),
      node('Greater', ['peak', 'zero'], 'heard'),
      node('Cast', ['heard'], 'last_hidden_state', [{ name: 'to', type: 2, i: FLOAT }]),
    ],
  })
  // Adds what the last token suggests to what all tokens of this input suggest together,
  // multiplies by the state, and gives the end token 1. Silence leaves only that 1. For sound,
  // startoftranscript alone leads to "de" with 9. A prompt with "de" gives hallo 2, which beats 1;
  // hallo then gives world 9, and world by itself gives nothing, so the end wins. With startofprev
  // in the prompt, Quillfen has 3 and beats hello or hallo. This needs later steps to pass only
  // the new token, or the 2 would count again.
  const decoder = model({
    input: [
      value('input_ids', INT64, [1, 'n']),
      value('encoder_hidden_states', FLOAT, [1, 1, 1]),
      ...PAST.map(name => value(`past_key_values.0.${name}`, FLOAT, ['batch_size', 1, 'past', 1])),
    ],
    output: [
      value('logits', FLOAT, [1, 'n', TOKENS.length]),
      ...PAST.map(name => value(`present.0.${name}`, FLOAT, ['batch_size', 1, 'past', 1])),
    ],
    initializer: [
      scores('afterLast', [
        ['startoftranscript', 'de', 9],
        ['Ġhello', 'Ġworld', 9],
        ['Ġhallo', 'Ġworld', 9],
        ['ĠQuillfen', 'Ġworld', 9],
      ]),
      scores('afterAny', [
        ['en', 'Ġhello', 2],
        ['de', 'Ġhallo', 2],
        ['startofprev', 'ĠQuillfen', 3],
      ]),
      floats(
        'end',
        [TOKENS.length],
        TOKENS.map((_token, index) => Number(index === id('endoftext'))),
      ),
      { name: 'along', dims: [], dataType: INT64, int64Data: [1] },
    ],
    node: [
      node('Gather', ['afterLast', 'input_ids'], 'last'),
      node('Gather', ['afterAny', 'input_ids'], 'each'),
      node('CumSum', ['each', 'along'], 'any'),
      node('Add', ['last', 'any'], 'scores'),
      node('Mul', ['scores', 'encoder_hidden_states'], 'heard'),
      node('Add', ['heard', 'end'], 'logits'),
      ...PAST.map(name => node('Identity', [`past_key_values.0.${name}`], `present.0.${name}`)),
    ],
  })
  // The keys are the paths below the model's folder, by which the hub finds its files.
  return { 'onnx/encoder_model_q4.onnx': encoder, 'onnx/decoder_model_merged_q4.onnx': decoder }
}

function model(graph: object): Buffer {
  const parts = { irVersion: 8, opsetImport: [{ version: 14 }], graph: { name: 'g', ...graph } }
  return Buffer.from(onnx.ModelProto.encode(parts).finish())
}

function value(name: string, elemType: number, shape: (number | string)[]) {
  // A number fixes the size, while a string names one that is known only at run time, such as the
  // count of tokens "n".
  const dim = shape.map(size => (typeof size === 'number' ? { dimValue: size } : { dimParam: size }))
  return { name, type: { tensorType: { elemType, shape: { dim } } } }
}

function floats(name: string, dims: number[], floatData: number[]) {
  return { name, dims, dataType: FLOAT, floatData }
}

function node(opType: string, input: string[], output: string, attribute?: object[]) {
  return { opType, input, output: [output], attribute }
}

/** What a token that was given adds to the score of the next one. */
function scores(name: string, rows: [given: string, next: string, score: number][]) {
  const table = Array<number>(TOKENS.length ** 2).fill(0)
  // Rows belong to the given token and columns to the next, so that Gather can take a whole row by
  // its id. With 39 tokens, "de" (35) and "Ġhallo" (1) meet at 35 * 39 + 1 = 1366.
  for (const [given, next, score] of rows) table[id(given) * TOKENS.length + id(next)] = score
  return floats(name, [TOKENS.length, TOKENS.length], table)
}

function settingFiles(): Record<string, Buffer> {
  // Used for splitting and for decoding, so the Ġ in front of a word becomes a blank again. No
  // blank is added to a text that begins without one.
  const byteLevel = { type: 'ByteLevel', add_prefix_space: false }
  const files = {
    'config.json': {
      model_type: 'whisper',
      is_encoder_decoder: true,
      d_model: 1,
      max_source_positions: 1500,
      decoder_layers: 1,
      decoder_attention_heads: 1,
      encoder_layers: 1,
      encoder_attention_heads: 1,
    },
    'generation_config.json': {
      is_multilingual: true,
      max_length: 448,
      eos_token_id: id('endoftext'),
      decoder_start_token_id: id('startoftranscript'),
      prev_sot_token_id: id('startofprev'),
      no_timestamps_token_id: id('notimestamps'),
      task_to_id: { transcribe: id('transcribe') },
      lang_to_id: { '<|en|>': id('en'), '<|de|>': id('de') },
    },
    'preprocessor_config.json': {
      feature_extractor_type: 'WhisperFeatureExtractor',
      processor_class: 'WhisperProcessor',
      chunk_length: 30,
      feature_size: 80,
      hop_length: 160,
      n_fft: 400,
      n_samples: 480_000,
      nb_max_frames: 3000,
      sampling_rate: 16_000,
    },
    'tokenizer_config.json': { tokenizer_class: 'WhisperTokenizer' },
    'tokenizer.json': {
      normalizer: null,
      post_processor: null,
      pre_tokenizer: byteLevel,
      decoder: byteLevel,
      added_tokens: MARKS.map(mark => ({ id: id(mark), content: `<|${mark}|>`, special: true })),
      model: {
        type: 'BPE',
        vocab: Object.fromEntries(WORDS.map((word, index) => [word, index])),
        merges: [],
      },
    },
  }
  return Object.fromEntries(
    Object.entries(files).map(([name, content]) => [name, Buffer.from(JSON.stringify(content))]),
  )
}
