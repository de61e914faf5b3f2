/*
 * Narrows unknown values to clipboard text or image bytes, returning the same value or throwing.
 */
import { isJpeg, isPng } from '../../domain/image-formats'

const LARGEST_TEXT_BYTES = 4 * 1024 * 1024
const LARGEST_IMAGE_BYTES = 64 * 1024 * 1024

export function requireClipboardText(text: unknown): string {
  // The limit counts UTF-8 bytes, not characters: three million "é" make six million bytes and are
  // refused.
  if (typeof text !== 'string' || Buffer.byteLength(text) > LARGEST_TEXT_BYTES) {
    throw new Error('Invalid clipboard text.')
  }
  return text
}

export function requireClipboardImage(data: unknown): Uint8Array {
  if (!(data instanceof Uint8Array) || data.length === 0 || data.length > LARGEST_IMAGE_BYTES) {
    throw new Error('Invalid clipboard image.')
  }
  if (!isPng(data) && !isJpeg(data)) throw new Error('Clipboard images must be PNG or JPEG.')
  return data
}
