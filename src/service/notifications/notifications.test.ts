/*
 * Runs `Notifications` on a file in a temporary folder under a fake clock, so that quiet times and
 * the 14 days pass at once. Opening the same file anew stands for a restart.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Notifications } from './notifications'

test('a talkative source is merged, nothing is lost at a restart, and entries go after 14 days', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'notifications-'))
  vi.useFakeTimers()
  onTestFinished(() => {
    vi.useRealTimers()
    rmSync(folder, { recursive: true })
  })
  const tell = vi.fn()
  const open = () => new Notifications(join(folder, 'list.json'), { tell })
  const notifications = open()
  const post = (title: string, source = 'cli') => notifications.post({ source, title, body: 'Text' })

  // "One" goes out at once and begins a quiet time. Its repeat and the second "Two" are dropped,
  // while Two, Three and Four wait to become one entry.
  for (const title of ['One', 'One', 'Two', 'Three', 'Two', 'Four']) post(title)
  post('Other\nsource', 'pane:a')
  expect(tell).toHaveBeenCalledTimes(2)
  vi.advanceTimersByTime(30_000)
  expect(notifications.list()).toMatchObject([
    { title: 'Four', body: 'Text\n\n- Two\n- Three', merged: 2 },
    { title: 'Other source', merged: 0 },
    { title: 'One', body: 'Text', merged: 0 },
  ])

  notifications.markSeen([notifications.list()[0]!.id, 'unknown'])
  // Publishing "Four" began a new quiet time, so this one is not told until `finish` puts it into
  // the list.
  post('Five')
  expect(tell).toHaveBeenCalledTimes(3)
  await notifications.finish()
  expect(
    open()
      .list()
      .map(({ title, seen }) => `${title} ${seen}`),
  ).toEqual(['Five false', 'Four true', 'Other source false', 'One false'])
  const setClock = vi.getMockedSystemTime()!
  // One millisecond short of 14 days keeps Four and Five; the other two are 30 s older and drop
  // out.
  vi.advanceTimersByTime(14 * 24 * 60 * 60 * 1000 - 1)
  const later = open()
  expect(later.list()).toHaveLength(2)
  later.post({ source: 'cli', title: 'Six', body: '' })
  // The file still holds what `list` left out, so all five show once the clock is back.
  vi.setSystemTime(setClock)
  expect(later.list()).toHaveLength(5)
  await later.finish()
})
