import type { WorkflowLogPage } from '../../domain/workflows/workflow-records'
import { readBytes, withRegularFile } from '../files/regular-file'
import { undefinedWhenMissing } from '../files/when-missing'

const LARGEST_PAGE = 256 * 1024
const LINE_FEED = 10

/** Ends at a line end wherever there is one, so that no colour code and no character is cut in two. */
export async function readLogPage(
  path: string,
  offset: number,
  limit: number,
  finished: boolean,
): Promise<WorkflowLogPage> {
  const page = await withRegularFile(path, async ({ handle, found }) => {
    const size = Number(found.size)
    const length = Math.max(0, Math.min(limit, LARGEST_PAGE, size - offset))
    const bytes = await readBytes(handle, offset, length)
    const isLast = offset + bytes.length >= size
    const piece = isLast && finished ? bytes : bytes.subarray(0, endOf(bytes))
    // What is cut off at the end of a growing log comes with its rest.
    const seenSize = isLast && piece.length === 0 ? offset : size
    return { text: piece.toString(), nextOffset: offset + piece.length, size: seenSize }
  }).catch(undefinedWhenMissing)
  const { text, nextOffset, size } = page ?? { text: '', nextOffset: offset, size: offset }
  return { text, nextOffset, size, finished: finished && nextOffset >= size }
}

function endOf(bytes: Buffer): number {
  const lineEnd = bytes.lastIndexOf(LINE_FEED)
  if (lineEnd >= 0) return lineEnd + 1
  // A character of several bytes has 1 to 3 that begin with the bits 10 behind its first.
  for (let start = bytes.length - 1; start >= Math.max(0, bytes.length - 4); start--) {
    const byte = bytes[start]!
    if (byte < 0x80) break
    if (byte < 0xc0) continue
    const length = byte >= 0xf0 ? 4 : byte >= 0xe0 ? 3 : 2
    return start + length > bytes.length ? start : bytes.length
  }
  return bytes.length
}
