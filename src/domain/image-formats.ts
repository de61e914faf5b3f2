/**
 * Tells PNG and JPEG data by their first bytes alone, whatever follows them.
 */
export function isPng(bytes: Uint8Array): boolean {
  return startsWith(bytes, [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
}

export function isJpeg(bytes: Uint8Array): boolean {
  return startsWith(bytes, [0xff, 0xd8, 0xff])
}

function startsWith(bytes: Uint8Array, signature: number[]): boolean {
  // Past the end of short input the byte is `undefined`, which matches nothing.
  return signature.every((byte, index) => bytes[index] === byte)
}
