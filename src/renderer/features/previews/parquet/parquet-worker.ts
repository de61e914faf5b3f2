/** Decodes away from the page, which a large group of rows would hold for seconds. */
import { asyncBufferFromUrl } from 'hyparquet'
import { errorMessage } from '../../../../domain/error-message'
import { openParquet, type ParquetReader } from './parquet-reader'

export interface ParquetCalls {
  /**
   * Takes the URL, because the worker reads the file itself.
   */
  open(url: string, byteLength: number): Promise<ParquetReader['description']>
  readRows: ParquetReader['readRows']
  findRows: ParquetReader['findRows']
}

export interface ParquetCall {
  id: number
  name: keyof ParquetCalls
  words: unknown[]
}

export type ParquetAnswer = { id: number; value: unknown } | { id: number; error: string }

/**
 * Set by `open`. A call that comes before it is done fails inside the `try` below and is answered
 * with an error.
 */
let reader: ParquetReader

const calls: ParquetCalls = {
  async open(url, byteLength) {
    // With the length given, it need not be requested first.
    reader = await openParquet(await asyncBufferFromUrl({ url, byteLength }))
    return reader.description
  },
  readRows: (...words) => reader.readRows(...words),
  findRows: (...words) => reader.findRows(...words),
}

// Another call can begin while one is awaited, so answers may come in another order and are
// matched by `id`.
addEventListener('message', async ({ data }: MessageEvent<ParquetCall>) => {
  const { id, name, words } = data
  let answer: ParquetAnswer
  try {
    const call = calls[name] as (...words: unknown[]) => Promise<unknown>
    answer = { id, value: await call(...words) }
  } catch (failure) {
    // Sent as text under `error`, the field that sets a failure apart from a value.
    answer = { id, error: errorMessage(failure) }
  }
  postMessage(answer)
})
