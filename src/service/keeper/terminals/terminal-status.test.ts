/*
 * Checks that a folder told while the status watch is in the middle of a look is not overwritten
 * by that look.
 */
import { expect, test, vi } from 'vitest'
import { StatusWatch } from './terminal-status'

test('the folder that a shell tells during the first look stays', async () => {
  const changed = vi.fn()
  const watch: StatusWatch = new StatusWatch(process.pid, '/', changed, async () => watch.setFolder('/told'))
  watch.noteActivity()
  await vi.waitFor(() => expect(changed).toHaveBeenCalled())
  watch.close()
  expect(watch.status.folder).toBe('/told')
})
