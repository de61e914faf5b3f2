const MOST_BYTES = 65_536

/** What a site gives as bytes, in any of the forms that the web allows. */
export function encodeBytes(source: unknown): string {
  const bytes = bytesOf(source)
  if (bytes.length > MOST_BYTES) throw new TypeError('Passkey input is too large.')
  return btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''))
}

export function decodeBytes(base64: string): ArrayBuffer {
  return Uint8Array.from(atob(base64), character => character.charCodeAt(0)).buffer
}

export function toBase64Url(base64: string): string {
  return base64.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')
}

/** The buffer may have been made in a frame, where other classes of the same name are. */
function bytesOf(source: unknown): Uint8Array {
  if (ArrayBuffer.isView(source)) return new Uint8Array(source.buffer, source.byteOffset, source.byteLength)
  if (Object.prototype.toString.call(source) === '[object ArrayBuffer]') {
    return new Uint8Array(source as ArrayBuffer)
  }
  throw new TypeError('Expected a BufferSource.')
}
