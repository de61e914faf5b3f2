/** Decodes in a process of its own: a few bytes can stand for more values than one has memory for. */
import { errorMessage } from '../../../../domain/error-message'
import { openParquet, type ParquetReader } from './parquet-reader'

/**
 * Carries two kinds of messages out: answers to calls, and requests for parts of the file.
 */
declare const port: MessagePort

export interface ParquetCalls {
  open(byteLength: number): Promise<ParquetReader['description']>
  readRows: ParquetReader['readRows']
  findRows: ParquetReader['findRows']
}

/**
 * The `id` comes back in the answer, since a later call can be done before an earlier one.
 */
export interface ParquetCall {
  id: number
  name: keyof ParquetCalls
  words: unknown[]
}

export type ParquetAnswer = { id: number; value: unknown } | { id: number; error: string }

/** A part of the file, which the window alone can read. */
export interface ParquetPart {
  /**
   * The window also knows a request from an answer by this field. Without `end`, the part goes to
   * the end of the file.
   */
  start: number
  end?: number
}

/**
 * Set by `open`, which has to be done before rows are read or searched.
 */
let reader: ParquetReader

const calls: ParquetCalls = {
  async open(byteLength) {
    reader = await openParquet({ byteLength, slice: (start, end) => askFor({ start, end }) })
    return reader.description
  },
  readRows: (...words) => reader.readRows(...words),
  findRows: (...words) => reader.findRows(...words),
}

port.onmessage = async ({ data }: MessageEvent<ParquetCall>) => {
  const { id, name, words } = data
  let answer: ParquetAnswer
  try {
    const call = calls[name] as (...words: unknown[]) => Promise<unknown>
    answer = { id, value: await call(...words) }
  } catch (failure) {
    answer = { id, error: errorMessage(failure) }
  }
  port.postMessage(answer)
}

function askFor(part: ParquetPart): Promise<ArrayBuffer> {
  // A channel for each part, so that replies need no number. Bytes are the part, and text is the
  // reason why it failed.
  const { port1: answers, port2: itsPort } = new MessageChannel()
  port.postMessage(part, [itsPort])
  return new Promise((resolve, reject) => {
    answers.onmessage = ({ data }: MessageEvent<ArrayBuffer | string>) =>
      typeof data === 'string' ? reject(new Error(data)) : resolve(data)
  })
}
