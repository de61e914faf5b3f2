/*
 * Drives the client's file transfers against a scripted service and checks both what comes back
 * and what was asked for. `connect` gives the two ends, and `answer` scripts the replies by
 * operation and returns the list of requests, each a pair of operation and fields. Five MiB of
 * shared random content run through most cases, so that one transfer needs several pieces. The
 * failure cases script a reply that breaks one rule and expect the message for that rule.
 */
import { randomBytes } from 'node:crypto'
import { expect, test } from 'vitest'
import { answer, connect } from '../testing/scripted-service'
import type { WireRecord } from '../testing/wire-peer'
import { FILE_CHUNK_BYTES, FIRST_PIECE_BYTES } from './piece-size'

const MIB = 1024 * 1024
/**
 * Random bytes make a lost, repeated or misplaced piece show up in the comparison. Five MiB is no
 * multiple of the 2 MiB pieces, so the last piece is a shorter one.
 */
const content = randomBytes(5 * MIB)

/** Answers slices of the content, as large as they were asked for. */
const slice = ({ offset, maxBytes }: WireRecord) => {
  // The offset arrives as text and `maxBytes` as a number: without `Number` the plus sign would
  // join them as texts.
  const end = Math.min(Number(offset) + maxBytes, content.length)
  return { offset, content: content.subarray(Number(offset), end), eof: end === content.length }
}

// The first answer holds 1 of 5 MiB, so the rest must be asked for from offset 1 MiB on, under
// revision 7. Two cases end after the first answer although it is short: a file without a
// revision, and one whose revision the caller already knows.
test('a file longer than the first answer is read to its end, in one revision', async () => {
  const { client, service } = await connect()
  const first = { size: content.length, revision: '7', content: content.subarray(0, MIB) }
  const asked = answer(service, {
    openFile: ({ path }) => ({ fileContent: path === '/a' ? first : { ...first, revision: '' } }),
    readFileChunk: fields => ({ fileChunk: slice(fields) }),
  })
  const file = await client.openFile('/a')
  expect(content.equals(file.content)).toBe(true)
  // Entry 0 is the `openFile` request, so entry 1 is the first request for a further chunk.
  expect(asked[1]![1]).toMatchObject({ path: '/a', revision: '7', offset: String(MIB) })
  expect((await client.openFile('/video')).content.length).toBe(MIB)
  expect((await client.openFile('/a', '7')).content.length).toBe(MIB)
})

// Texts and other files learn their piece size apart. `/log` and `/a.png` are each the first of
// their kind and start with the first piece size; `/a.ts` and `/b.png` then profit from what those
// two taught. The scripted answer has no revision, so each file takes a single request.
test('a file comes in pieces that the line has carried of its kind, since texts shrink on the way', async () => {
  const { client, service } = await connect()
  const asked = answer(service, {
    openFile: () => ({ fileContent: { content: content.subarray(0, MIB) } }),
  })
  for (const path of ['/log', '/a.png', '/a.ts', '/b.png']) await client.openFile(path)
  const isFirst = asked.map(([, { maxBytes }]) => maxBytes === FIRST_PIECE_BYTES)
  expect(isFirst).toEqual([true, true, false, false])
})

test('of a file that is said to be larger than what can be shown, nothing is collected', async () => {
  const { client, service } = await connect()
  const asked = answer(service, {
    // 2 ** 52 is still a safe integer, so the size passes as valid and only the limit for shown
    // files can refuse it. That must happen before a buffer of this size is allocated and before a
    // chunk is requested.
    openFile: () => ({ fileContent: { size: 2 ** 52, revision: '1', content: Buffer.from('a') } }),
  })
  await expect(client.openFile('/a')).rejects.toThrow('larger than 16 MiB')
  expect(asked).toHaveLength(1)
})

// The empty file matters because the loop must still ask once to see the end: it writes one empty
// piece and reports progress 0 twice. The 5 MiB file comes as 2, 2 and 1 MiB, with four reports.
test.each([
  ['of 5 MiB', content],
  ['without content', Buffer.alloc(0)],
])('a file %s is downloaded piece by piece', async (_, whole) => {
  const { client, service } = await connect()
  answer(service, {
    beginFileDownload: () => ({ fileDownload: { token: 't', size: whole.length } }),
    readFileDownloadChunk: ({ offset }) => {
      const piece = whole.subarray(Number(offset), Number(offset) + FILE_CHUNK_BYTES)
      return {
        fileDownloadChunk: { offset, content: piece, eof: Number(offset) + piece.length === whole.length },
      }
    },
  })
  const written: Uint8Array[] = []
  const progress: number[] = []
  await client.downloadFile(
    '/a',
    async piece => void written.push(piece),
    done => progress.push(done),
  )
  expect(whole.equals(Buffer.concat(written))).toBe(true)
  expect([progress[0], progress.at(-1), progress.length]).toEqual([0, whole.length, written.length + 1])
})

// Each row breaks one check, in the order in which the loop makes them: a wrong offset, nothing
// without an end, an end after 2 of 3 bytes, and all 3 bytes without an end.
test.each([
  [1, 'abc', false, 'Service returned an invalid download chunk.'],
  [0, '', false, 'Service returned an empty download chunk.'],
  [0, 'ab', true, 'Service ended the download early.'],
  [0, 'abc', false, 'Service did not finish the download.'],
])(
  'a download of 3 bytes that starts at %i with "%s" (end: %s) fails',
  async (offset, text, eof, message) => {
    const { client, service } = await connect()
    answer(service, {
      beginFileDownload: () => ({ fileDownload: { token: 't', size: 3 } }),
      readFileDownloadChunk: () => ({ fileDownloadChunk: { offset, content: Buffer.from(text), eof } }),
    })
    await expect(client.downloadFile('/a', async () => {})).rejects.toThrow(message)
  },
)

async function connectForUpload(more: Parameters<typeof answer>[1] = {}) {
  const { client, service } = await connect()
  const asked = answer(service, {
    // `uploadFile` compares this size with its own and refuses to start when they differ, so it is
    // sent back as it came. Entries of `more` come later and win over this one.
    beginFileUpload: ({ size }) => ({ fileUpload: { token: 't', size } }),
    ...more,
  })
  return { client, asked }
}

test.each([
  ['of 5 MiB', content, [0, 2 * MIB, 4 * MIB]],
  ['without content', Buffer.alloc(0), [0]],
])('a file %s is uploaded piece by piece', async (_, whole, places) => {
  const { client, asked } = await connectForUpload()
  await client.uploadFile('/a', whole.length, 0o644, async (offset, length) =>
    whole.subarray(offset, offset + length),
  )
  const [begun, ...pieces] = asked.map(([, fields]) => fields)
  expect(begun).toEqual({ path: '/a', size: String(whole.length), permissions: 0o644 })
  expect(pieces.map(({ offset }) => Number(offset))).toEqual(places)
  // The first piece marked as the end must also be the last one. For the empty file that is its
  // only piece, sent without reading from the source.
  expect(pieces.findIndex(({ eof }) => eof)).toBe(pieces.length - 1)
  expect(whole.equals(Buffer.concat(pieces.map(({ content }) => content)))).toBe(true)
})

test('an upload stopped by the user sends no more and is taken back', async () => {
  const { client, asked } = await connectForUpload()
  const stop = new AbortController()
  const readChunk = async (offset: number, length: number) => {
    // The stop comes while the second piece is being read. The check after the read catches it, so
    // only the first piece was written before the upload is taken back.
    if (offset > 0) stop.abort()
    return content.subarray(offset, offset + length)
  }
  const upload = client.uploadFile('/a', content.length, 0o644, readChunk, undefined, stop.signal)
  await expect(upload).rejects.toThrow('Upload canceled by the user.')
  expect(asked.map(([operation]) => operation)).toEqual([
    'beginFileUpload',
    'writeFileUploadChunk',
    'cancelFileUpload',
  ])
})

// Taking back the upload fails in all three cases. Without a stop signal that failure is swallowed
// and the first one is reported: a full disk, or 3 bytes where 2 were asked for. In the last case
// the progress report of 0 bytes triggers the stop, and now the failed cancellation is what the
// user must hear of.
test('a failed upload reports its own failure, unless the user waits for the file to be gone', async () => {
  const { client } = await connectForUpload({
    writeFileUploadChunk: () => ({ error: { message: 'Disk full.' } }),
    cancelFileUpload: () => ({ error: { message: 'Unknown upload.' } }),
  })
  const readChunk = async () => content.subarray(0, 3)
  await expect(client.uploadFile('/a', 3, 0o644, readChunk)).rejects.toThrow('Disk full.')
  await expect(client.uploadFile('/a', 2, 0o644, readChunk)).rejects.toThrow('invalid chunk')
  const stop = new AbortController()
  const stopped = client.uploadFile('/a', 3, 0o644, readChunk, () => stop.abort(), stop.signal)
  await expect(stopped).rejects.toThrow('Upload cancellation could not be confirmed.')
})

test('stored sign-ins travel in slices of 2 MiB', async () => {
  const { client, service } = await connect()
  const asked = answer(service, {
    readBrowserProfileSnapshot: ({ offset }) => ({
      browserProfileSnapshotChunk: {
        totalSize: content.length,
        revision: 3,
        content: content.subarray(Number(offset), Number(offset) + MIB),
      },
    }),
  })
  await client.writeBrowserProfileSnapshot('default', 'c', content)
  // This runs before the snapshot is read back, so the list holds the writes alone.
  expect(asked.map(([, { offset, content, eof }]) => [Number(offset), content.length, eof])).toEqual([
    [0, 2 * MIB, false],
    [2 * MIB, 2 * MIB, false],
    [4 * MIB, MIB, true],
  ])
  // The service answers with 1 MiB at a time, less than the slices written, so the reader has to
  // go on until it has the total size.
  const read = await client.readBrowserProfileSnapshot('default', 'c')
  expect([read.revision, content.equals(read.content)]).toEqual([3, true])
})
