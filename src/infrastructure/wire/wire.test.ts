/*
 * Checks frames and messages by sending values through both directions: encodeFrame against
 * readPayloadLength and FrameReader, encodeWirePayload against decodeWirePayload. The message
 * tests read the real schema from disk, so they also fail when a field or enumeration name they
 * use is changed there.
 */
import { performance } from 'node:perf_hooks'
import { expect, test } from 'vitest'
import { encodeFrame, FrameReader, MAX_PAYLOAD_LENGTH, readPayloadLength } from './frame'
import { decodeWirePayload, encodeWirePayload, loadWireType, resolveProtocolSchemaPath } from './wire-message'

/**
 * An empty payload gives a frame of just the 16 header bytes, valid until `change` alters them in
 * place.
 */
const header = (change: (bytes: Buffer) => void) => {
  const bytes = encodeFrame(new Uint8Array()).subarray(0, 16)
  change(bytes)
  return bytes
}

/**
 * The fill with 9 covers bytes 0 to 5, magic and major alike, so the expected message fixes which
 * check comes first. The 3 has to differ from PROTOCOL_MAJOR.
 */
const refused: [string, Buffer, string][] = [
  ['a short header', Buffer.alloc(15), 'Invalid Quillfen frame header length.'],
  ['a wrong magic before a wrong major', header(b => b.fill(9, 0, 6)), 'Invalid Quillfen frame magic.'],
  ['another major', header(b => b.writeUInt16BE(3, 4)), 'Unsupported Quillfen protocol major version.'],
  [
    'a payload over the limit',
    header(b => b.writeUInt32BE(MAX_PAYLOAD_LENGTH + 1, 12)),
    'Control payload exceeds the 16 MiB limit.',
  ],
]

test.each(refused)('%s is refused', (_, bytes, message) => {
  expect(() => readPayloadLength(bytes)).toThrow(message)
})

test('reserved header bytes are ignored, and the limit itself is allowed', () => {
  // Bytes 6 to 11 lie between the major at 4 and the length at 12, so the length stays 0.
  expect(readPayloadLength(header(b => b.fill(7, 6, 12)))).toBe(0)
  expect(encodeFrame(new Uint8Array(MAX_PAYLOAD_LENGTH)).length).toBe(MAX_PAYLOAD_LENGTH + 16)
  expect(() => encodeFrame(new Uint8Array(MAX_PAYLOAD_LENGTH + 1))).toThrow('16 MiB')
})

test('frames are the same whatever pieces they arrive in', () => {
  const payloads = ['', 'a', 'many bytes'].map(text => Buffer.from(text))
  const stream = Buffer.concat(payloads.map(payload => encodeFrame(payload)))
  // The stream has 59 bytes: three headers of 16 and payloads of 0, 1 and 10. Pieces of 7 cut the
  // first header after 7 and 14 bytes, and the whole stream at once makes a single read yield all
  // three payloads.
  for (const piece of [1, 7, stream.length]) {
    const reader = new FrameReader()
    const read: Buffer[] = []
    for (let at = 0; at < stream.length; at += piece)
      read.push(...reader.read(stream.subarray(at, at + piece)))
    expect(read.map(String)).toEqual(payloads.map(String))
  }
})

test('a large frame in thousands of pieces is not joined again for each of them', () => {
  const frame = encodeFrame(new Uint8Array(MAX_PAYLOAD_LENGTH))
  const reader = new FrameReader()
  const start = performance.now()
  // Without the spread nothing would be read, as a generator runs only while its values are taken.
  for (let at = 0; at < frame.length; at += 4096) [...reader.read(frame.subarray(at, at + 4096))]
  // Some 5 ms. Joining at every piece would copy 32 GB.
  expect(performance.now() - start).toBeLessThan(4000)
})

test('messages keep 64-bit numbers, names and the difference between absent and 0', () => {
  const type = loadWireType(resolveProtocolSchemaPath())
  const there = (value: Record<string, unknown>) => decodeWirePayload(type, encodeWirePayload(type, value))
  // The version is 2^64 - 1, which a JavaScript number would round.
  const splitPane = { paneId: 'p', axis: 'DOWN', expectedLayoutVersion: '18446744073709551615' }
  expect(there({ request: { splitPane } })).toEqual({
    request: { requestId: '', attachmentId: '', idempotencyKey: '', splitPane },
  })
  expect(there({})).toEqual({})
  expect(there({ response: {} })).toEqual({ response: { requestId: '', error: null } })
  expect(() => encodeWirePayload(type, { request: { splitPane: 5 } })).toThrow('Invalid protocol message: ')
})

test('half a character does not make a message unreadable', () => {
  const type = loadWireType(resolveProtocolSchemaPath())
  const payload = encodeWirePayload(type, { request: { renameSessionTab: { name: 'a\ud83d' } } })
  expect(decodeWirePayload(type, payload)).toMatchObject({
    request: { renameSessionTab: { name: 'a\ufffd' } },
  })
})

test('what an enumeration does not have counts as unknown, or as absent', () => {
  const type = loadWireType(resolveProtocolSchemaPath(), 'Snapshot')
  const root = { branch: { axis: 7, first: { id: 'a' }, second: { id: 'b' } } }
  const tab = { root, panes: [{ agent: { state: 99 } }, { agent: { state: 2 } }] }
  // Encoded without encodeWirePayload, whose verify refuses numbers that the enumeration does not
  // have.
  const payload = type.encode(type.fromObject({ temporaryTabs: [tab] })).finish()
  expect(decodeWirePayload(type, payload)).toMatchObject({
    temporaryTabs: [
      {
        root: { branch: { axis: 'SPLIT_AXIS_UNSPECIFIED' } },
        panes: [{ agent: { state: 'UNKNOWN' } }, { agent: { state: 'WORKING' } }],
      },
    ],
  })
})
