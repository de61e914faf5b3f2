/*
 * Lets a capture through only when its size, its signature and its run of chunks hold up, and
 * hands back the same bytes.
 */
import { isPng } from '../image-formats'

const MAX_REVIEW_IMAGE_BYTES = 3 * 1024 * 1024
const PNG_SIGNATURE_BYTES = 8
const CHUNK_FRAME_BYTES = 12
const IHDR = 0x49484452
const IEND = 0x49454e44

/** Takes a picture that was made of something under review. */
export function validateReviewImage(data: unknown): Uint8Array {
  if (!(data instanceof Uint8Array) || data.length === 0 || data.length > MAX_REVIEW_IMAGE_BYTES) {
    throw new Error('Capture is too large. Select a smaller area (maximum 3 MiB).')
  }
  if (!isPng(data)) throw new Error('Capture must be a PNG image.')
  if (!isWholePng(data)) throw new Error('Capture is not a valid PNG image.')
  return data
}

/** Follows the chunks from the header to the end mark. */
function isWholePng(png: Uint8Array): boolean {
  // The array may be a view into a larger buffer, so its offset and length must go along.
  const bytes = new DataView(png.buffer, png.byteOffset, png.length)
  let at = PNG_SIGNATURE_BYTES
  while (at + CHUNK_FRAME_BYTES <= png.length) {
    const type = bytes.getUint32(at + 4)
    if (at === PNG_SIGNATURE_BYTES && type !== IHDR) return false
    if (type === IEND) return true
    // A chunk's length counts only its data; the 12 more are length, type and checksum. An IHDR
    // with 13 bytes of data leads from 8 to 33.
    at += CHUNK_FRAME_BYTES + bytes.getUint32(at)
  }
  return false
}
