import { inflateSync } from 'node:zlib'
import type { Sight } from '../../domain/browser-automation/sight'

const SIGNATURE_LENGTH = 8
/** Beside its data, a chunk has its length, its name and a checksum. */
const CHUNK_FRAME_LENGTH = 12
const WITH_OPACITY = 6

/** Reads a PNG file as Chromium writes it: in colour, with 8 bits for each. */
export function readPicture(file: Uint8Array): Sight {
  const png = Buffer.from(file.buffer, file.byteOffset, file.length)
  const [width, height, kind] = [png.readUInt32BE(16), png.readUInt32BE(20), png[25]]
  const depth = kind === WITH_OPACITY ? 4 : 3
  const bytes = inflateSync(Buffer.concat(dataChunks(png)))
  const stride = width * depth
  const pixels = new Uint32Array(width * height)
  let above = new Uint8Array(stride)
  for (let y = 0; y < height; y++) {
    const start = y * (stride + 1)
    const row = unfiltered(bytes[start]!, bytes.subarray(start + 1, start + 1 + stride), above, depth)
    for (let x = 0; x < width; x++) {
      const at = x * depth
      pixels[y * width + x] = (row[at]! << 16) | (row[at + 1]! << 8) | row[at + 2]!
    }
    above = row
  }
  return { width, height, pixels }
}

function dataChunks(png: Buffer): Buffer[] {
  const chunks: Buffer[] = []
  for (let at = SIGNATURE_LENGTH; at < png.length; ) {
    const length = png.readUInt32BE(at)
    if (png.toString('latin1', at + 4, at + 8) === 'IDAT') chunks.push(png.subarray(at + 8, at + 8 + length))
    at += length + CHUNK_FRAME_LENGTH
  }
  return chunks
}

/** Each row is stored as its difference from what stands to the left and above. */
function unfiltered(
  filter: number,
  row: Uint8Array,
  above: Uint8Array,
  depth: number,
): Uint8Array<ArrayBuffer> {
  const result = new Uint8Array(row.length)
  for (let index = 0; index < row.length; index++) {
    const left = index < depth ? 0 : result[index - depth]!
    const corner = index < depth ? 0 : above[index - depth]!
    result[index] = row[index]! + predicted(filter, left, above[index]!, corner)
  }
  return result
}

function predicted(filter: number, left: number, up: number, corner: number): number {
  switch (filter) {
    case 1:
      return left
    case 2:
      return up
    case 3:
      return (left + up) >> 1
    case 4:
      return nearest(left + up - corner, left, up, corner)
    default:
      return 0
  }
}

function nearest(estimate: number, left: number, up: number, corner: number): number {
  const toLeft = Math.abs(estimate - left)
  const toUp = Math.abs(estimate - up)
  const toCorner = Math.abs(estimate - corner)
  if (toLeft <= toUp && toLeft <= toCorner) return left
  return toUp <= toCorner ? up : corner
}
