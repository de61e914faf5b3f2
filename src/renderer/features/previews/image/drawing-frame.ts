import { InTurn } from '../../../../domain/in-turn'
import type { ImageSize } from '../../../../domain/previews/image-preview-geometry'
import { ProcessFrame } from '../process-frame'

/** Nobody waits longer for a picture. */
const LONGEST_DRAWING_MS = 4000
const NEXT_LOOK_MS = 5000

/** A frame with a page that shows one picture. */
export class DrawingFrame extends ProcessFrame {
  /** Gives the size of the picture once it has been drawn, and nothing when that takes too long or it is none. */
  async show(picture: Blob): Promise<ImageSize | undefined> {
    return (await this.begun) ? this.#ask<ImageSize | undefined>(picture) : undefined
  }

  copy(size: ImageSize): Promise<Blob | undefined> {
    return this.#ask(size)
  }

  /** Settles when the picture takes all the time of its process after a while, or the frame has gone. */
  async untilStuck(): Promise<void> {
    while (this.element.isConnected && (await this.#ask(null)))
      await new Promise(resolve => setTimeout(resolve, NEXT_LOOK_MS))
  }

  #ask<Answer>(question: Blob | ImageSize | null): Promise<Answer | undefined> {
    this.tell(question)
    return this.nextWord(LONGEST_DRAWING_MS)
  }
}

/** Several at once would take each other's time. */
const turns = new InTurn()
let waitingCount = 0
let copier: DrawingFrame | undefined

/**
 * The pixels of a picture, in a size that follows from its own. Nothing when it cannot be drawn in time, or is no
 * longer wanted.
 */
export async function copyOf(
  picture: Blob,
  sizeFor: (size: ImageSize) => ImageSize,
  signal?: AbortSignal,
): Promise<Blob | undefined> {
  waitingCount++
  return turns.run(async () => {
    const copy = signal?.aborted
      ? undefined
      : await Promise.race([draw(picture, sizeFor), untilUnwanted(signal)])
    waitingCount--
    // The next one must not wait for what is still being drawn.
    if (!copy || waitingCount === 0) {
      copier?.remove()
      copier = undefined
    }
    return copy
  })
}

async function draw(picture: Blob, sizeFor: (size: ImageSize) => ImageSize): Promise<Blob | undefined> {
  copier ??= new DrawingFrame()
  const frame = copier
  const size = await frame.show(picture)
  return size && frame.copy(sizeFor(size))
}

function untilUnwanted(signal: AbortSignal | undefined): Promise<undefined> {
  return new Promise(resolve => signal?.addEventListener('abort', () => resolve(undefined)))
}
