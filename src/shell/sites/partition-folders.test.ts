/*
 * Checks that remembering a second partition leaves the list's earlier file untouched, and that
 * only remembered names are known.
 */
import { linkSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { setDataFolder } from '../chromium/profile'
import { isPartitionKnown, rememberPartition } from './partition-folders'

test('the list of partitions is whole at every moment, for what it lacks is never cleared', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quillfen-partitions-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  setDataFolder(folder)
  rememberPartition('one')
  const earlier = join(folder, 'earlier')
  // A hard link shares the file's content, so writing in place would show "two" here as well; a
  // new file under the old name leaves ["one"].
  linkSync(join(folder, 'partitions.json'), earlier)
  rememberPartition('two')
  expect(readFileSync(earlier, 'utf8')).toBe('["one"]')
  expect(['one', 'two', 'three'].map(isPartitionKnown)).toEqual([true, true, false])
})
