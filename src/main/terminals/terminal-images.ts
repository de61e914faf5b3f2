const LARGEST_IMAGE_BYTES = 3 * 1024 * 1024

/** The clipboard's image, as PNG. */
export function requireSmallImage(png: Uint8Array): Uint8Array {
  if (png.length > LARGEST_IMAGE_BYTES) throw new Error('Clipboard image exceeds the 3 MiB limit.')
  return png
}
