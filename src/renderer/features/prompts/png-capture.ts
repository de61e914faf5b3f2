/*
 * Turns a PNG data URL into bytes, refusing a wrong prefix, an overlong string and whatever
 * validateReviewImage rejects.
 */
import { validateReviewImage } from '../../../domain/prompts/review-image'
import { t } from '../../../locales/i18n'

const PNG_DATA_URL = 'data:image/png;base64,'
const LONGEST_PNG_DATA_URL = PNG_DATA_URL.length + 4 * 1024 * 1024

/** The bytes of a captured area. */
export function pngCaptureBytes(url: string): Uint8Array {
  if (!url.startsWith(PNG_DATA_URL)) throw new Error('Capture must be a PNG image.')
  // Counts base64 characters before atob runs: 4,194,304 behind the prefix decode to at most
  // 3,145,728 bytes.
  if (url.length > LONGEST_PNG_DATA_URL) throw new Error(t('browser.review.errors.captureTooLarge'))
  const binary = atob(url.slice(PNG_DATA_URL.length))
  return validateReviewImage(Uint8Array.from(binary, character => character.charCodeAt(0)))
}
