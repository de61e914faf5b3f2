/*
 * Checks the formatting of sizes, uptimes and shares and the ordering of processes, including
 * input that is text, negative or no number.
 */
import { expect, test } from 'vitest'
import { formatByteSize, formatUptime, topProcesses, usedShare } from './system-details'

// Sizes from 100 up lose their decimal, and terabytes are the last unit, so 1024 ** 5 stays at
// 1024 TB.
test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1536, '1.5 KB'],
  [100 * 1024, '100 KB'],
  [16 * 1024 ** 3, '16.0 GB'],
  [1024 ** 5, '1024 TB'],
  ['2048', '2.0 KB'],
  [-1, '0 B'],
  ['many', '0 B'],
])('%s bytes are %s', (bytes, expected) => {
  expect(formatByteSize(bytes, 'en')).toBe(expected)
})

test.each([
  [59, '0minutes'],
  [3600, '1hours 0minutes'],
  ['90061', '1days 1hours'],
])('%s seconds are %s', (seconds, expected) => {
  expect(formatUptime(seconds, (key, { value }) => value + key.replace('common.time.', ''))).toBe(expected)
})

test('a share stays between nothing and all', () => {
  expect([usedShare(3, 2), usedShare(1, 0), usedShare('1', '4')]).toEqual([100, 0, 25])
})

test('processes come heaviest first, and as many as asked for', () => {
  // A and B tie on CPU, so memory has to put B first.
  const processes = [
    { name: 'A', cpuUsagePercent: 50, memoryBytes: '100' },
    { name: 'B', cpuUsagePercent: 50, memoryBytes: '200' },
    { name: 'C', cpuUsagePercent: 10, memoryBytes: '300' },
  ].map((process, pid) => ({ ...process, pid }))
  const names = (...words: Parameters<typeof topProcesses>) => topProcesses(...words).map(({ name }) => name)
  expect([names(processes, 'cpu'), names(processes, 'memory', 2)]).toEqual([
    ['B', 'A', 'C'],
    ['C', 'B'],
  ])
})
