import { PNG } from 'pngjs'
import type { Sight } from '../../domain/browser-automation/sight'

export function readPicture(file: Uint8Array): Sight {
  const { width, height, data } = PNG.sync.read(Buffer.from(file.buffer, file.byteOffset, file.length))
  return { width, height, pixels: new Uint32Array(Uint8Array.from(data).buffer) }
}
