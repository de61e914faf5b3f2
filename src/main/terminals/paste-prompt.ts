import { pastedText } from '../../domain/terminals/pasted-text'

const LARGEST_WRITE_BYTES = 256 * 1024

/** The terminal of an agent, as far as a prompt needs it. */
interface PromptTerminal {
  write(data: Uint8Array): Promise<void>
  pasteImage(png: Uint8Array): Promise<void>
}

/** Pastes a prompt, with its pictures ahead of it. */
export async function pastePrompt(
  text: string,
  images: readonly Uint8Array[],
  { write, pasteImage }: PromptTerminal,
): Promise<void> {
  const paste = async (text: string) => {
    for (const piece of piecesOf(pastedText(withoutReturns(text), true))) await write(piece)
  }
  for (const [index, png] of images.entries()) {
    await paste(`Screenshot ${index + 1}: `)
    await pasteImage(png)
    await paste('\n')
  }
  await paste(text)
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
