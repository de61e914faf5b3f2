/*
 * Provokes a real ENOSPC by writing to /dev/full, a device of Linux that refuses every write for
 * lack of space.
 */
import { writeFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { errorMessage } from './error-message'

test.skipIf(process.platform !== 'linux')('a full disk is told of in plain words', async () => {
  expect(await writeFile('/dev/full', 'text').catch(errorMessage)).toBe('No space left on the disk')
})
