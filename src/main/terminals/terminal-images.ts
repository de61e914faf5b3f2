import { isPng } from '../../domain/image-formats'

const LARGEST_IMAGE_BYTES = 3 * 1024 * 1024
const PNG_SIGNATURE_BYTES = 8

/** The clipboard's image, as PNG. */
export function requireSmallImage(png: Uint8Array): Uint8Array {
  if (png.length > LARGEST_IMAGE_BYTES) throw new Error('Clipboard image exceeds the 3 MiB limit.')
  return png
}

/** A picture that a page has taken of something under review. */
export function requireCapture(data: unknown): Uint8Array {
  if (!(data instanceof Uint8Array) || data.length === 0 || data.length > LARGEST_IMAGE_BYTES) {
    throw new Error('Capture is too large. Select a smaller area (maximum 3 MiB).')
  }
  if (!isPng(data)) throw new Error('Capture must be a PNG image.')
  if (!isWholePng(data)) throw new Error('Capture is not a valid PNG image.')
  return data
}

/** Follows the chunks from the header to the end mark. */
function isWholePng(png: Uint8Array): boolean {
  const bytes = Buffer.from(png.buffer, png.byteOffset, png.length)
  for (let at = PNG_SIGNATURE_BYTES; at + 12 <= bytes.length; at += 12 + bytes.readUInt32BE(at)) {
    const type = bytes.toString('latin1', at + 4, at + 8)
    if (at === PNG_SIGNATURE_BYTES && type !== 'IHDR') return false
    if (type === 'IEND') return true
  }
  return false
}
