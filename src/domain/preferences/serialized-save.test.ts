/*
 * Drives one saver through a burst of values and then a single one, with a save that fails for 1.
 */
import { expect, test } from 'vitest'
import { SerializedSave } from './serialized-save'

test('of the values that come during a save only the newest is saved, and one outcome is handed back', async () => {
  const saved: number[] = []
  const outcomes: string[] = []
  const save = new SerializedSave(
    async (value: number) => {
      saved.push(value)
      await Promise.resolve()
      if (value === 1) throw new Error('The first save failed')
      return value
    },
    {
      onSaved: value => outcomes.push(`saved ${value}, busy ${save.busy}`),
      onFailed: failure => outcomes.push(String(failure)),
    },
  )
  // The first submit reaches the save before it returns, so 1 is recorded at once. The values 2 to
  // 9 are each replaced while they wait.
  for (let value = 1; value <= 10; value += 1) save.submit(value)
  expect(saved).toEqual([1])

  await expect.poll(() => outcomes).toEqual(['saved 10, busy false'])
  expect(saved).toEqual([1, 10])

  // Nothing follows this time, so the same failure is reported.
  save.submit(1)
  await expect.poll(() => outcomes).toEqual(['saved 10, busy false', 'Error: The first save failed'])
})
