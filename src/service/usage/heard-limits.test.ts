/*
 * Plays a program in a terminal that passes its limits to the service, and checks which of them a
 * client then sees. The shell in the pane only gives away its key; the reports themselves come
 * from the test's own process through `askService`, once the pane's id and key are in its
 * environment.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { openPane } from '../agents/testing/replayed-agent'
import { startTestService } from '../testing/test-service'
import { askService } from '../tool/ask-service'

test('the limits that Claude Code tells its status line are shown until they reset, also after a restart', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const { id } = await client.createWorkspace(service.home, 'Test')
  const { paneId, type } = await openPane(client, id, service.home)
  await type('printf %s $QUILFEN_PANE_KEY > key\n')
  // The shell creates the file before `printf` fills it, so an empty read counts as not yet and is
  // tried again.
  const key = await vi.waitFor(
    () => readFileSync(join(service.home, 'key'), 'utf8') || Promise.reject(new Error('No key yet')),
  )
  const resetsAt = Math.round(Date.now() / 1000) + 3600
  const tell = (sevenDays: number) =>
    askService({
      verb: 'limits',
      given: {
        five_hour: { used_percentage: 12, resets_at: resetsAt },
        seven_day: { used_percentage: 34, resets_at: sevenDays },
      },
    })
  await expect(tell(resetsAt)).rejects.toThrow('only in a terminal of Quillfen')
  vi.stubEnv('QUILFEN_PANE_ID', paneId)
  vi.stubEnv('QUILFEN_PANE_KEY', key)
  await tell(resetsAt)

  await service.restart()
  const later = await service.connect('a')
  const shares = async () => {
    const { providers } = await later.getUsageSnapshot(30, 'limits')
    const claude = providers.find(({ kind }) => kind === 'claude')
    return claude?.limitWindows.map(({ windowMinutes, usedPercent }) => [windowMinutes, usedPercent])
  }
  expect(await shares()).toEqual([
    [300, 12],
    [10_080, 34],
  ])
  // This reset lies an hour back (3600 - 7200 = -3600 seconds), so the seven-day window drops out
  // while the five-hour one stays.
  await tell(resetsAt - 7200)
  expect(await shares()).toEqual([[300, 12]])
})
