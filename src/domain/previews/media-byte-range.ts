/**
 * Turns the value of an HTTP range request into offsets within a file of known size, both ends
 * included, or into nothing when it cannot be met.
 */
export interface ByteRange {
  start: number
  /** Included. */
  end: number
}

/** What a "Range" header asks of a file; nothing when that cannot be given. */
export function mediaByteRange(header: string | null, size: number): ByteRange | undefined {
  if (!Number.isSafeInteger(size) || size < 1) return undefined
  const last = size - 1
  if (header === null) return { start: 0, end: last }

  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? []
  const [start, end] = [Number(from), Number(to)]
  if (from + to === '' || !Number.isSafeInteger(start) || !Number.isSafeInteger(end)) return undefined
  // Without a first number, the second counts from the end: of 1000 bytes, "bytes=-200" gives 800
  // to 999 and "bytes=-2000" the whole file.
  if (from === '') return end === 0 ? undefined : { start: Math.max(0, size - end), end: last }
  if (start > last || (to !== '' && end < start)) return undefined
  return { start, end: to === '' ? last : Math.min(end, last) }
}
