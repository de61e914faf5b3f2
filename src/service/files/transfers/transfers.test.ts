/*
 * Sends files through a real service and looks at the folder afterwards, since a broken upload
 * must leave neither a draft nor a changed file. The helpers let a test interfere halfway, or send
 * single pieces that the client's own upload would not send.
 */
import { randomBytes } from 'node:crypto'
import { readdirSync, statSync, truncateSync, writeFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { readTree } from '../../testing/files'
import { serveFiles } from '../../testing/serve-files'

const LARGE = randomBytes(50e6)
const reading = (content: Buffer) => async (offset: number, length: number) =>
  content.subarray(offset, offset + length)

test('a file goes up and down unchanged', async () => {
  const { client, at, folder } = await serveFiles()
  for (const [name, content] of Object.entries({ empty: Buffer.alloc(0), large: LARGE })) {
    // Drafts are opened with 0o600, so finding 0o751 later shows that the permissions were set
    // before publishing.
    await client.uploadFile(at(name), content.length, 0o751, reading(content))
    const pieces: Uint8Array[] = []
    await client.downloadFile(at(name), async piece => void pieces.push(piece))
    expect(Buffer.concat(pieces).equals(content)).toBe(true)
    expect(statSync(at(name)).mode & 0o777).toBe(0o751)
  }
  expect(readdirSync(folder)).toEqual(['empty', 'large'])
  // The file is emptied once the first piece has arrived. The size noted at the beginning still
  // counts, so the download fails instead of ending early as if whole.
  await expect(client.downloadFile(at('large'), async () => truncateSync(at('large')))).rejects.toThrow(
    'shorter',
  )
})

test('an upload that does not reach its end leaves nothing and replaces nothing', async () => {
  const { service, at, folder } = await serveFiles()
  const upload = async (atHalf: (client: { close(): void }, abort: AbortController) => void) => {
    const client = await service.connect('b')
    const abort = new AbortController()
    const onProgress = (sent: number, size: number) => sent > size / 2 && atHalf(client, abort)
    await client.uploadFile(at('file'), LARGE.length, 0o644, reading(LARGE), onProgress, abort.signal)
  }

  await expect(upload((_, abort) => abort.abort())).rejects.toThrow('Upload canceled by the user.')
  expect(readdirSync(folder)).toEqual([])
  await expect(upload(client => client.close())).rejects.toThrow()
  // The service cleans up after a closed connection in its own time, so the folder is polled.
  await expect.poll(() => readdirSync(folder)).toEqual([])
  // The name was free at the beginning and is taken halfway, so this refusal comes from
  // publishing.
  await expect(upload(() => writeFileSync(at('file'), 'theirs'))).rejects.toThrow(
    'Destination already exists',
  )
  // Now the name is taken from the start, and the upload is refused before any piece is sent.
  await expect(upload(() => expect.unreachable())).rejects.toThrow('Destination already exists')
  expect(readTree(folder)).toEqual({ file: 'theirs' })
})

test('an upload takes only the pieces of its own connection, in their order', async () => {
  const { client, service, at, folder } = await serveFiles()
  const other = await service.connect('b')
  const begin = async (name: string) => {
    const beginFileUpload = { path: at(name), size: 2, permissions: 0o644 }
    return (await client.read({ beginFileUpload }, 'fileUpload')).token
  }
  const piece = (token: string, offset: number, text: string) => ({
    writeFileUploadChunk: { token, offset, content: Buffer.from(text), eof: true },
  })

  const token = await begin('file')
  // Canceling from another connection does nothing, as the owner's piece below shows by still
  // being accepted.
  await other.perform({ cancelFileUpload: { token } })
  await expect(other.perform(piece(token, 0, 'no'))).rejects.toThrow('no running transfer')
  await client.perform(piece(token, 0, 'ab'))
  // The first piece has to start at 0. The next case ends after one byte of the two announced.
  await expect(client.perform(piece(await begin('gap'), 1, 'b'))).rejects.toThrow('offset')
  await expect(client.perform(piece(await begin('short'), 0, 'a'))).rejects.toThrow('size')
  // A failed step also ends its upload, so `gap` and `short` leave no drafts.
  expect(readTree(folder)).toEqual({ file: 'ab' })
})
