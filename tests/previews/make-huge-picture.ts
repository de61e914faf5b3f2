/*
 * Builds a one-bit PNG by hand from zeroed rows, which deflate to almost nothing.
 */
import { crc32, deflateSync } from 'node:zlib'

/** A black PNG file of some kilobytes, whatever its size. */
export function makeHugePicture(width: number, height: number): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header[8] = 1
  // Eight pixels share a byte and a filter byte leads each row, so 22,000 pixels take 2751 bytes.
  const rows = Buffer.alloc((Math.ceil(width / 8) + 1) * height)
  const chunks = [part('IHDR', header), part('IDAT', deflateSync(rows)), part('IEND', Buffer.alloc(0))]
  return Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), ...chunks])
}

function part(name: string, content: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(name), content])
  const numbers = Buffer.alloc(8)
  numbers.writeUInt32BE(content.length, 0)
  // The checksum covers name and content, not the length.
  numbers.writeUInt32BE(crc32(named), 4)
  return Buffer.concat([numbers.subarray(0, 4), named, numbers.subarray(4)])
}
