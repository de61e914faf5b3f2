/*
 * Checks which window gets which unsent records, using real files in a temporary folder.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { PromptQueueItem } from '../../domain/prompts/prompt-queue'
import { unsentRecordText } from '../../domain/reviews/unsent-record'
import { UnsentRecords } from './unsent-records'

/**
 * File names have to be UUIDs, as others are skipped when reading.
 */
const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
const openWindow = () => ({ state: { open: true } })

test('a window gets what it has kept itself and what closed ones have left, and nothing of an open one', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'unsent-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const records = new UnsentRecords(folder)
  const record = (payload: string, machineId = 'local') =>
    unsentRecordText({ prompt: { machineId, payload: `1. ${payload}` } as PromptQueueItem })
  const [one, other] = [openWindow(), openWindow()]
  // Sorted because the order of files in a folder is not promised.
  const taken = async (from: UnsentRecords, window: typeof one, known: string[] = []) =>
    (await from.take('local', known, window)).map(text => JSON.parse(text).prompt.payload.slice(3)).sort()
  await records.keep(id(1), record('old'), one)
  // Started together, they still write one after another.
  await Promise.all([
    records.keep(id(1), record('one'), one),
    records.keep(id(2), record('other'), other),
    records.keep(id(3), record('far', 'server'), other),
  ])
  expect(await taken(records, one)).toEqual(['one'])
  other.state.open = false
  // The closed window's record is free now, and the known one is left out.
  expect(await taken(records, one, [id(1)])).toEqual(['other'])
  expect(await taken(records, one)).toEqual(['one', 'other'])
  // The first window took both and is still open, so a new one gets nothing.
  expect(await taken(records, openWindow())).toEqual([])

  expect(await records.titles('server')).toEqual(['far'])
  await records.discardMachine('server')
  expect(await records.titles('server')).toEqual([])
  await records.forget(id(2))
  writeFileSync(join(folder, '.quilfen-half'), 'o')
  // The half-written file is no UUID and is ignored. A new store knows no holders, so it gives the
  // record out although its window is open.
  expect(await taken(new UnsentRecords(folder), openWindow())).toEqual(['one'])
})
