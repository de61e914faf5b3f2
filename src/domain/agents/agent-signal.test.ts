/*
 * Checks that Pi's state is read from the last rows of its terminal, where output of an earlier
 * run may still stand.
 */
import { expect, test } from 'vitest'
import { readAgentSignal } from './agent-signal'

test('Pi rests only at a prompt of its own, not at that of an earlier run', () => {
  const signalAt = (...lastRows: string[]) =>
    readAgentSignal(
      {
        runId: '',
        kind: 'pi',
        processId: 1,
        words: [],
        folder: '',
        isSuspended: false,
        reports: [],
        reportCount: 0,
        title: '',
        lastRows,
      },
      '',
      'none',
    )
  const prompt = ['─'.repeat(60), '', '─'.repeat(60), '~/project (main)', '↑300 ↓21 (auto)', '']
  expect(signalAt(...prompt)).toBe('resting')
  // The old prompt is still among the rows, but a shell command and start-up output now follow it,
  // so it no longer counts.
  const restart = [...prompt, '~/project# pi --session 01a2', 'fd not found. Offline mode enabled.']
  expect(signalAt(...restart)).toBeUndefined()
  expect(signalAt(...restart, '', ...prompt)).toBe('resting')
})
