import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { UnsentRecords } from './unsent-records'

const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
const openWindow = () => ({ state: { open: true } })

test('a window gets what it has kept itself and what closed ones have left, and nothing of an open one', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'unsent-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const records = new UnsentRecords(folder)
  const [one, other] = [openWindow(), openWindow()]
  await records.keep(id(1), 'old', one)
  await Promise.all([records.keep(id(1), 'one', one), records.keep(id(2), 'other', other)])
  expect(await records.take(one)).toEqual(['one'])
  other.state.open = false
  expect((await records.take(one)).sort()).toEqual(['one', 'other'])
  expect(await records.take(openWindow())).toEqual([])

  await records.forget(id(2))
  writeFileSync(join(folder, '.quilfen-half'), 'o')
  expect(await new UnsentRecords(folder).take(openWindow())).toEqual(['one'])
})
