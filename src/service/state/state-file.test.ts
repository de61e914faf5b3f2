/*
 * Takes a StateFile through a first write, a rewrite after its folder was removed, and a start on
 * half-written JSON. Each openFile stands for a new process, as the constructor reads the file
 * just once.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { StateFile } from './state-file'

function openFile(path: string): StateFile<number[]> {
  return new StateFile<number[]>(path, [], stored => {
    if (!Array.isArray(stored)) throw new Error('No list')
    return stored
  })
}

test('a value outlives its process, and a damaged file is kept aside', async () => {
  const folder = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const path = join(folder, 'state/numbers.json')
  const first = openFile(path)
  // With no write before, the delay comes out as 0, so advancing by 0 ms is enough to start the
  // write.
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] })
  first.set([1])
  // A service that is killed right afterwards has lost nothing.
  vi.advanceTimersByTime(0)
  vi.useRealTimers()
  await vi.waitFor(() => expect(readFileSync(path, 'utf8')).toBe('[1]'), 2000)
  rmSync(join(folder, 'state'), { recursive: true })
  first.set([1, 2])
  // finish() does not wait out what may be left of the 250 ms between writes.
  await first.finish()
  expect(openFile(path).value).toEqual([1, 2])

  const report = vi.spyOn(console, 'error').mockReturnValue()
  writeFileSync(path, '{"numbers":')
  expect(openFile(path).value).toEqual([])
  expect(report).toHaveBeenCalledOnce()
  const [aside] = readdirSync(join(folder, 'state'))
  expect(readFileSync(join(folder, 'state', aside!), 'utf8')).toBe('{"numbers":')
})
