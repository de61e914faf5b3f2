/*
 * Checks, where the system has `/dev/full`, that a `StepLog` keeps refused output and later writes
 * it in its old order.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { StepLog } from './step-log'

test.skipIf(!existsSync('/dev/full'))(
  'what a full disk has refused is written as soon as there is room',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'log-'))
    onTestFinished(() => rmSync(folder, { recursive: true }))
    const path = join(folder, 'log')
    const log = new StepLog(path)
    // Each write through this link fails as on a full disk. Removing the link makes room.
    symlinkSync('/dev/full', path)
    log.add(Buffer.from('one\n'))
    await log.finish()
    rmSync(path)
    log.add(Buffer.from('two\n'))
    await log.finish()
    expect(readFileSync(path, 'utf8')).toBe('one\ntwo\n')
  },
)
