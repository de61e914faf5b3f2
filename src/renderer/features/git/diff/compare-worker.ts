/*
 * Compares each pair of contents it receives and posts the result.
 */
import { compareContents } from './compare-texts'

addEventListener('message', ({ data }: MessageEvent<[Uint8Array, Uint8Array]>) => {
  postMessage(compareContents(...data))
})
