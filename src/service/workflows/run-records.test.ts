/*
 * Checks in a real temporary folder that overlapping saves of one run end with its last state on
 * disk, and that a read in between already sees the newer one.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { RunRecords } from './run-records'
import type { StoredRun } from './stored-run'

test('a run that is saved while an earlier state of it is still being written keeps the last one', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'runs-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const complain = vi.spyOn(console, 'error')
  const records = new RunRecords(folder, () => {})
  await records.loaded
  const id = 'dcc383a1-71ed-4355-a22f-7fa8206576e8'
  const run = { id, finishedAt: null, needsAttention: false } as StoredRun
  await records.create(run, '')

  // Not awaited, so that the second save begins while this older text is still on its way.
  const first = records.save(run)
  Object.assign(run, { finishedAt: '2030-01-01T00:00:00Z', needsAttention: true })
  const second = records.save(run)
  await first
  expect((await records.get(id)).finishedAt).not.toBeNull()
  run.needsAttention = false
  await Promise.all([second, records.save(run)])
  expect(JSON.parse(readFileSync(join(folder, id, 'run.json'), 'utf8'))).toEqual(run)
  // save logs write errors and does not throw them, so they would show up here alone.
  expect(complain).not.toHaveBeenCalled()
})
