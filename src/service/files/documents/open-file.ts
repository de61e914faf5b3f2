import { isUtf8 } from 'node:buffer'
import { access, constants, realpath } from 'node:fs/promises'
import { isSameRevision } from '../../../domain/documents/file-versions'
import { contentTypeOf, isReadWhole, isTextType } from '../../../domain/files/content-type'
import { type FileContent, LARGEST_SHOWN_BYTES } from '../../../domain/files/file-records'
import { NOT_EDITABLE } from '../../../domain/files/not-editable'
import { staleRevision } from '../../requests/failure'
import { CHUNK_BYTES, type Chunk, readBytes, readChunk, withRegularFile } from '../regular-file'
import { diskMark, revisionOf } from '../revision'

/** A save must fit into one frame. */
const LARGEST_EDITED_BYTES = 15 * 1024 * 1024
const TELLING_BYTES = 8000

/**
 * With the first piece of its content. A file that is not to be read whole has neither content nor revision.
 * @param maxBytes of that piece. Earlier clients do not tell, and send 0
 */
export function openFile(path: string, maxBytes: number): Promise<FileContent> {
  return withRegularFile(path, async ({ handle, found }) => {
    const size = Number(found.size)
    const resolvedPath = await realpath(path)
    const start = await readBytes(handle, 0, Math.min(size, TELLING_BYTES))
    const contentType = contentTypeOf(path, start)
    const isText = isTextType(contentType)
    const hasContent = isReadWhole(contentType) && size <= LARGEST_SHOWN_BYTES
    // Only of a text does the whole have to be looked at.
    const pieceSize = Math.min(maxBytes || CHUNK_BYTES, CHUNK_BYTES)
    const readSize = isText ? size : Math.min(size, pieceSize)
    const content = hasContent ? await readBytes(handle, 0, readSize) : undefined
    const editableReason = await whyNotEditable(resolvedPath, contentType, content)
    return {
      logicalPath: path,
      resolvedPath,
      // From before the reading: should the file have changed meanwhile, a save of this content is a conflict.
      revision: content ? revisionOf(found) + (await diskMark(resolvedPath)) : '',
      content: content?.subarray(0, pieceSize) ?? new Uint8Array(),
      contentType,
      editable: editableReason === '',
      editableReason,
      hasUtf8Bom: isText && start.toString('hex', 0, 3) === 'efbbbf',
      lineEnding: isText ? usualLineEnding(content ?? start) : 'LF',
      size: String(isText && content ? content.length : size),
      modifiedAtUnixMs: String(found.mtimeMs),
    }
  })
}

/** What a file is, without its content. */
export function lookAtFile(path: string): Promise<{ contentType: string; size: number }> {
  return withRegularFile(path, async ({ handle, found }) => {
    const size = Number(found.size)
    return {
      contentType: contentTypeOf(path, await readBytes(handle, 0, Math.min(size, TELLING_BYTES))),
      size,
    }
  })
}

export function readFileChunk(
  path: string,
  revision: string,
  offset: string,
  maxBytes: number,
): Promise<Chunk> {
  return withRegularFile(path, async ({ handle, found }) => {
    if (!isSameRevision(revisionOf(found), revision)) throw staleRevision()
    const chunk = await readChunk(handle, Number(found.size), offset, maxBytes)
    const latest = revisionOf(await handle.stat({ bigint: true }))
    if (!isSameRevision(latest, revision)) throw staleRevision()
    return chunk
  })
}

/** Empty for a file that can be edited. */
async function whyNotEditable(
  path: string,
  contentType: string,
  content: Buffer | undefined,
): Promise<string> {
  if (!content && isReadWhole(contentType)) return NOT_EDITABLE.tooLargeToShow
  if (!content || !isTextType(contentType) || content.includes(0)) return NOT_EDITABLE.notText
  if (content.length > LARGEST_EDITED_BYTES) return NOT_EDITABLE.tooLargeToEdit
  if (!isUtf8(content)) return NOT_EDITABLE.notUtf8
  return access(path, constants.W_OK).then(
    () => '',
    () => NOT_EDITABLE.readOnly,
  )
}

/** The line break of most lines at the start of the text. A save gives it to all lines. */
function usualLineEnding(content: Buffer): string {
  const lines = content
    .toString('latin1', 0, 64 * 1024)
    .split('\n')
    .slice(0, -1)
  return lines.filter(line => line.endsWith('\r')).length > lines.length / 2 ? 'CRLF' : 'LF'
}
