import { expect, test, vi } from 'vitest'
import { Schedules } from './schedules'

test('nothing starts before the runs of an earlier service are known, or it could start twice', async () => {
  let finishLoading = () => {}
  const loaded = new Promise<void>(resolve => (finishLoading = resolve))
  const onceRequests = { next: () => undefined, runDue: vi.fn(async () => {}) }
  const states = { names: () => [] }
  const schedules = new Schedules(
    ...([{}, states, { loaded }, {}, onceRequests, () => undefined] as unknown as ConstructorParameters<
      typeof Schedules
    >),
  )
  schedules.check()
  await new Promise(resolve => setTimeout(resolve))
  expect(onceRequests.runDue).not.toHaveBeenCalled()
  finishLoading()
  await vi.waitFor(() => expect(onceRequests.runDue).toHaveBeenCalled())
  await schedules.end()
})
