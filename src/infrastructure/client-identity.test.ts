/*
 * Runs ClientIdentityStore on a real file in a temporary folder, with a new store for each read so
 * that nothing can come from memory. The first test starts with no file and expects the ids to
 * outlast the store that made them. The table then overwrites the same file with good and bad
 * contents.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { ClientIdentityStore } from './client-identity'

const folder = mkdtempSync(join(tmpdir(), 'client-identity-'))
const path = join(folder, 'client-identity.json')
afterAll(() => rmSync(folder, { recursive: true }))

test('two starts use the same ids', () => {
  const first = new ClientIdentityStore(path).readOrCreate()
  expect(new ClientIdentityStore(path).readOrCreate()).toEqual(first)
})

/**
 * Upper case must pass, too. The third group, `4F2A`, begins with the version, so the replacement
 * below yields `9F2A` and leaves the rest intact.
 */
const id = 'B0F8D4E2-6B9C-4F2A-9D3E-0A1B2C3D4E5F'
test.each([
  ['in upper case', { attachmentId: id, deviceId: id, more: 1 }, true],
  ['with a number for an id', { attachmentId: id, deviceId: 7 }, false],
  ['with an id of no version', { attachmentId: id.replace('-4', '-9'), deviceId: id }, false],
  ['that is a list', [id, id], false],
])('a file %s', (_, saved, isKept) => {
  writeFileSync(path, JSON.stringify(saved), { mode: 0o644 })
  const identity = new ClientIdentityStore(path).readOrCreate()
  expect(identity.attachmentId === id && identity.deviceId === id).toBe(isKept)
  // A kept file still holds the extra field `more`, which the store leaves out of its answer, so
  // the comparison below suits replaced files only.
  if (isKept) return
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual(identity)
  expect(statSync(path).mode & 0o777).toBe(0o600)
})
