/*
 * Types into a small store that a `JournalWriter` follows, with a map for the disk and a clock
 * moved by hand. What the map holds after each step shows how long a text waits to be written, and
 * what becomes of it while the disk refuses every change.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { createStore } from 'zustand/vanilla'
import { JournalWriter } from './journal-writer'

test('a full disk is told of once for each text, and what it has refused is written or deleted as soon as there is room', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const toasts: string[] = []
  vi.stubGlobal('addEventListener', () => {})
  vi.stubGlobal('removeEventListener', () => {})
  vi.stubGlobal('dispatchEvent', ({ detail }: CustomEvent) => toasts.push(detail.title))
  const onDisk = new Map<string, string>()
  let isFull = false
  const change = async (act: () => unknown) => {
    if (isFull) throw new Error('No space left')
    act()
  }
  const typed = createStore<Record<string, string>>(() => ({}))
  // Replaces the whole state, so a key that is left out is no longer unsaved.
  const type = (texts: Record<string, string>) => typed.setState(texts, true)
  const writer = new JournalWriter<{ text: string }>({
    unsaved: () => new Map(Object.entries(typed.getState()).map(([key, text]) => [key, { text }])),
    keep: (key, { text }) => change(() => onDisk.set(key, text)),
    forget: key => change(() => onDisk.delete(key)),
  })
  onTestFinished(writer.follow(typed))
  const after = async (milliseconds: number) => {
    await vi.advanceTimersByTimeAsync(milliseconds)
    return Object.fromEntries(onDisk)
  }

  type({ a: '1' })
  await after(300)
  type({ a: '12' })
  expect(await after(300)).toEqual({})
  type({ a: '12' })
  // The same text again has not restarted the wait, which is over 400 ms after the change.
  expect(await after(100)).toEqual({ a: '12' })
  // Its user does not rest.
  for (let length = 3; length <= 12; length++) {
    type({ a: '123456789012'.slice(0, length) })
    await after(350)
  }
  // No text stood for longer than 350 ms, yet the one of 11 digits is written: steady typing does
  // not put it off for ever.
  expect(await after(0)).toEqual({ a: '12345678901' })
  expect(await after(400)).toEqual({ a: '123456789012' })
  // It has moved.
  type({ b: '12' })
  expect(await after(0)).toEqual({ b: '12' })

  isFull = true
  type({ c: 'c' })
  type({ c: 'c', d: 'd' })
  expect(await after(20_000)).toEqual({ b: '12' })
  // One each for c, d and the refused deletion of b, however long the disk stays full.
  expect(toasts).toHaveLength(3)
  isFull = false
  expect(await after(5000)).toEqual({ c: 'c', d: 'd' })
})
