/**
 * Builds a WAV file in memory: a 44-byte header, then one unsigned byte per sample, mono.
 */
const RATE = 8000

/** A WAV file with a tone. */
export function makeSound(seconds: number): Buffer {
  // Swings between 68 and 188 around the silent middle of 128, within a byte's range.
  const samples = Buffer.from(Array.from({ length: seconds * RATE }, (_, at) => 128 + 60 * Math.sin(at / 5)))
  const header = Buffer.alloc(44)
  header.write('RIFF    WAVEfmt ')
  header.writeUInt32LE(36 + samples.length, 4)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(RATE, 24)
  header.writeUInt32LE(RATE, 28)
  header.writeUInt16LE(1, 32)
  header.writeUInt16LE(8, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}
