import { type BigIntStats, constants } from 'node:fs'
import { type FileHandle, open, stat } from 'node:fs/promises'
import { Failure, invalidArgument } from '../requests/failure'

/** The most that one piece of a file's content holds. */
export const CHUNK_BYTES = 2 * 1024 * 1024

/** Does not wait, should a pipe have taken the place of a file that was looked at a moment ago. */
export const READ_WITHOUT_WAITING = constants.O_RDONLY | constants.O_NONBLOCK | constants.O_NOCTTY

export interface OpenFile {
  handle: FileHandle
  found: BigIntStats
}

/** Follows links. Merely opening a pipe or a device has effects, so the path is looked at first. */
export async function openRegularFile(path: string): Promise<OpenFile> {
  requireRegularFile(await stat(path, { bigint: true }), path)
  const handle = await open(path, READ_WITHOUT_WAITING)
  try {
    return { handle, found: requireRegularFile(await handle.stat({ bigint: true }), path) }
  } catch (error) {
    await handle.close()
    throw error
  }
}

export async function withRegularFile<Result>(
  path: string,
  use: (file: OpenFile) => Promise<Result>,
): Promise<Result> {
  const file = await openRegularFile(path)
  try {
    return await use(file)
  } finally {
    await file.handle.close()
  }
}

/** The text at the start of a file that may be anybody's. Empty when there is no file, or it cannot be read. */
export function startOfFile(path: string, mostBytes: number): Promise<string> {
  return withRegularFile(path, ({ handle }) => readBytes(handle, 0, mostBytes)).then(String, () => '')
}

export function requireRegularFile(found: BigIntStats, path: string): BigIntStats {
  if (found.isDirectory()) throw new Failure('EISDIR', `Is a directory: ${path}`)
  if (!found.isFile()) throw notRegularFile(path)
  return found
}

export function notRegularFile(path: string): Failure {
  return invalidArgument(`This is a pipe, a device or a socket, not a file: ${path}`)
}

/** Fewer only where the file ends. */
export async function readBytes(handle: FileHandle, offset: number, length: number): Promise<Buffer> {
  const bytes = Buffer.allocUnsafe(length)
  let filled = 0
  while (filled < length) {
    const { bytesRead } = await handle.read(bytes, filled, length - filled, offset + filled)
    if (bytesRead === 0) break
    filled += bytesRead
  }
  return bytes.subarray(0, filled)
}

/** The piece that a client asks for, of a file that has this size. */
export async function readChunk(handle: FileHandle, size: number, offset: string, maxBytes: number) {
  const start = Number(offset)
  if (start > size) throw invalidArgument('The offset lies behind the end of the file.')
  if (maxBytes === 0) throw invalidArgument('maxBytes must not be 0.')
  const length = Math.min(maxBytes, CHUNK_BYTES, size - start)
  const content = await readBytes(handle, start, length)
  if (content.length < length)
    throw new Failure('STALE_REVISION', 'The file became shorter while it was read.')
  return { offset, content, eof: start + length === size }
}

export type Chunk = Awaited<ReturnType<typeof readChunk>>
