/*
 * Tests the parquet preview from the file up to the cell. Files are written in memory, so each
 * test knows what must come out. The first two open them through a wrapper that counts bytes, the
 * third compares single values with their text, and the last feeds the block cache from a fake
 * reader that records what it is asked for.
 */
import type { AsyncBuffer } from 'hyparquet'
import { parquetWriteBuffer } from 'hyparquet-writer'
import { expect, test } from 'vitest'
import { ParquetBlocks } from './parquet-blocks'
import { formatParquetCell } from './parquet-cell'
import { openParquet } from './parquet-reader'

/** A file in memory that counts what is read of it. */
function countingFile(content: ArrayBuffer): AsyncBuffer & { bytesRead: number } {
  return {
    byteLength: content.byteLength,
    bytesRead: 0,
    // Counts the length of the part, not `end - start`, because `end` may be left out or lie past
    // the end. It needs `this`, so it has to be called on the object.
    slice(start, end) {
      const part = content.slice(start, end)
      this.bytesRead += part.byteLength
      return part
    },
  }
}

test('the middle of a million rows is shown after a twentieth of the file', async () => {
  const rowCount = 1_000_000
  // From 2^53 on, a number can no longer hold each integer, so an id that passed through one could
  // come out wrong. Row 500,000 has 2^53 + 3,959,500,000 = 9007203214240992.
  const ids = BigInt64Array.from({ length: rowCount }, (_, row) => 2n ** 53n + BigInt(row * 7919))
  const file = countingFile(
    parquetWriteBuffer({
      columnData: [{ name: 'id', data: ids, type: 'INT64' }],
      codec: 'UNCOMPRESSED',
      rowGroupSize: 10_000,
    }),
  )
  const { description, readRows, findRows } = await openParquet(file)
  expect(description).toMatchObject({ columns: ['id'], rowCount })
  expect(description.groups).toHaveLength(101)
  expect(await readRows(500_000, 500_002)).toEqual([['9007203214240992'], ['9007203214248911']])
  // Checked before the search, whose reading would count too.
  expect(file.bytesRead).toBeLessThan(file.byteLength / 20)
  // The match is row 500,001, given as 1 because it is counted from the start of the range.
  expect(await findRows(500_000, 510_000, 0, /3214248911/, 5)).toEqual([1])
})

test('a file of another kind is refused', async () => {
  await expect(openParquet(countingFile(new ArrayBuffer(100)))).rejects.toThrow('parquet file invalid')
})

const CELLS: [unknown, string][] = [
  [null, ''],
  [2n ** 60n, '1152921504606846976'],
  [1e21, '1e+21'],
  [new Date(0), '1970-01-01T00:00:00.000Z'],
  [new Date(Number.NaN), 'Invalid Date'],
  [new Uint8Array(3), '<3 bytes>'],
  [
    { a: [2n ** 60n, null], b: new Uint8Array(1), c: undefined, d: new Date(0) },
    '{"a":[1152921504606846976,null],"b":"<1 bytes>","d":"1970-01-01T00:00:00.000Z"}',
  ],
]

test('values keep all that can be told of them', () => {
  for (const [value, text] of CELLS) expect(formatParquetCell(value)).toBe(text)
})

test('blocks are read two at a time, and the farthest are forgotten first', async () => {
  const asked: number[] = []
  let running = 0
  const blocks = new ParquetBlocks({
    rowCount: 100_000,
    async readRows(start, end) {
      asked.push(start / 256)
      expect(++running).toBeLessThan(3)
      // Keeps the read open for a moment, so that reads running side by side are counted together.
      await null
      running--
      return Array.from({ length: end - start }, (_, row) => [String(start + row)])
    },
    onRead() {},
    onFailure: failure => expect.fail(String(failure)),
  })
  const show = async (first: number, end: number) => {
    blocks.show(first, end)
    await expect.poll(() => blocks.cell(end - 1, 0)).toBe(String(end - 1))
  }
  // Row 999 lies in block 3, as 999 / 256 is 3.9, so four blocks are asked for.
  await show(0, 1000)
  expect(asked).toEqual([0, 1, 2, 3])
  for (let block = 4; block < 52; block += 2) await show(block * 256, (block + 2) * 256)
  expect([blocks.cell(0, 0), blocks.cell(4 * 256, 0)]).toEqual([undefined, '1024'])
  // Block 0 was forgotten, so this ends only once it has been read again.
  await show(0, 10)
})
