/*
 * Checks the text of the one notice that a batch of file results leads to, from full success to a
 * mix of failures and operations that were not started.
 */
import { expect, test } from 'vitest'
import { fileOperationFailureToast } from './failure-toast'

const done = { operation: { kind: 'trash', path: '/w/a' } } as const
const denied = { ...done, error: 'Permission denied: /w/a' }
/**
 * The system reports a missing file here, but the replacement character in the path must turn that
 * into the cause about invalid text.
 */
const unnameable = {
  operation: { kind: 'trash', path: '/w/\ufffd' },
  error: 'ENOENT: no such file or directory',
} as const
const notStarted = { ...done, canceled: true } as const
const taken = { operation: { kind: 'create-file', path: '/w/b' }, error: 'EEXIST: file exists' } as const

test.each([
  [[done], undefined],
  [[done, notStarted], 'Canceled remaining file operations | 1 not started.'],
  [[unnameable], 'Could not move “\ufffd” to Trash | Its name is not valid text.'],
  [[done, denied], 'Could not move “a” to Trash | Permission denied.'],
  [
    [done, denied, taken, notStarted],
    'Some file operations failed | 2 of 4 failed, 1 not started. | a: Permission denied. | b: An item with this name already exists.',
  ],
])('a batch is summed up in one notice: %#', (results, expected) => {
  const toast = fileOperationFailureToast(results)
  // Title, detail and items are joined into one string, so a row also fixes their order. No toast
  // gives undefined.
  expect(toast ? [toast.title, toast.detail, ...(toast.items ?? [])].join(' | ') : undefined).toBe(expected)
})
