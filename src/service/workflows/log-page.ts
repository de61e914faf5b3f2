import type { WorkflowLogPage } from '../../domain/workflows/workflow-records'
import { readBytes, withRegularFile } from '../files/regular-file'
import { undefinedWhenMissing } from '../files/when-missing'
import { endOfWhole } from '../keeper/emulator/whole-characters'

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
  return bytes.lastIndexOf(LINE_FEED) + 1 || endOfWhole(bytes)
}
