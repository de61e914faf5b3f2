/*
 * Runs the store's reading and writing against a real folder, whose `data` part is removed after
 * each test, so that each write has to create it anew.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { readStoreFile, writeStoreFile } from './store-file'

const home = mkdtempSync(join(tmpdir(), 'store-file-'))
const path = join(home, 'data', 'store.json')
afterEach(() => rmSync(dirname(path), { recursive: true, force: true }))

test('only the user may read the file and its folder, and nothing else stays beside it', () => {
  writeStoreFile(path, { name: '日本語' })
  expect(readStoreFile(path)).toEqual({ name: '日本語' })
  expect(statSync(path).mode & 0o777).toBe(0o600)
  expect(statSync(dirname(path)).mode & 0o777).toBe(0o700)
  expect(readdirSync(dirname(path))).toEqual(['store.json'])
})

test('a write that fails leaves nothing behind', () => {
  // A folder now stands where the file belongs, so the temporary file gets written and only the
  // rename fails. The one entry left is that folder.
  mkdirSync(path, { recursive: true })
  expect(() => writeStoreFile(path, {})).toThrow()
  expect(readdirSync(dirname(path))).toEqual(['store.json'])
})

test('a missing file is no value, and a damaged one is an error', () => {
  expect(readStoreFile(path)).toBeUndefined()
  writeStoreFile(path, {})
  // Cut off after the colon, as a half-written file would be.
  writeFileSync(path, '{"half":')
  expect(() => readStoreFile(path)).toThrow(SyntaxError)
})
