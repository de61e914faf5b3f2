import { largePixels } from '../../../../domain/previews/image-export'
import type { ImageSize } from '../../../../domain/previews/image-preview-geometry'

const MOVING_TYPES = ['image/gif', 'image/png', 'image/webp', 'image/avif']

/** Of a large picture that moves there is no end: each frame is unpacked anew, again and again. */
export async function unpackedPixels(
  size: ImageSize,
  content: Uint8Array,
  contentType: string,
): Promise<number> {
  const pixels = largePixels(size, contentType)
  return pixels > 0 && (await isMoving(content)) ? Number.POSITIVE_INFINITY : pixels
}

/** The name of a file may tell another type than it has, and Chromium shows it all the same. */
function isMoving(content: Uint8Array): Promise<boolean> {
  const answers = MOVING_TYPES.map(async type => {
    const decoder = new ImageDecoder({ data: content as Uint8Array<ArrayBuffer>, type })
    await decoder.tracks.ready
    const { animated } = decoder.tracks.selectedTrack!
    decoder.close()
    return animated
  })
  return Promise.any(answers).catch(() => false)
}
