import { validateReviewImage } from '../../../domain/prompts/review-image'
import { pastedText } from '../../../domain/terminals/pasted-text'
import { t } from '../../../locales/i18n'

const LARGEST_WRITE_BYTES = 256 * 1024
const PNG_DATA_URL = 'data:image/png;base64,'
const LONGEST_PNG_DATA_URL = PNG_DATA_URL.length + 4 * 1024 * 1024

/** The terminal of an agent, as far as a prompt needs it. */
export interface PromptTerminal {
  write(data: Uint8Array): Promise<void>
  pasteImage(png: Uint8Array): Promise<void>
}

/** Pastes a prompt, with its pictures ahead of it. Nothing is pasted when one of them is not valid. */
export async function pastePrompt(
  prompt: string,
  images: readonly string[],
  { write, pasteImage }: PromptTerminal,
): Promise<void> {
  const paste = async (text: string) => {
    for (const piece of piecesOf(pastedText(withoutReturns(text), true))) await write(piece)
  }
  for (const [index, png] of images.map(pngCaptureBytes).entries()) {
    await paste(`Screenshot ${index + 1}: `)
    await pasteImage(png)
    await paste('\n')
  }
  await paste(prompt)
}

/** What is pasted is never a key. */
function withoutReturns(text: string): string {
  return text.replace(/\r\n?/g, '\n')
}

/** Cut between characters. */
function piecesOf(text: string): Uint8Array[] {
  const bytes = new TextEncoder().encode(text)
  const pieces: Uint8Array[] = []
  for (let start = 0; start < bytes.length; ) {
    let end = Math.min(start + LARGEST_WRITE_BYTES, bytes.length)
    while (end < bytes.length && (bytes[end]! & 0xc0) === 0x80) end--
    pieces.push(bytes.slice(start, end))
    start = end
  }
  return pieces
}

/** The bytes of a captured area. */
export function pngCaptureBytes(url: string): Uint8Array {
  if (!url.startsWith(PNG_DATA_URL)) throw new Error('Capture must be a PNG image.')
  if (url.length > LONGEST_PNG_DATA_URL) throw new Error(t('browser.review.errors.captureTooLarge'))
  const binary = atob(url.slice(PNG_DATA_URL.length))
  return validateReviewImage(Uint8Array.from(binary, character => character.charCodeAt(0)))
}
