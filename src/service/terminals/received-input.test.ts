/*
 * Sends numbered input over two connections of one client and expects repeats to be dropped
 * whichever connection brings them.
 */
import { expect, test, vi } from 'vitest'
import { screenOf, startTestService } from '../testing/test-service'

test('what a client sends again after a break is typed once, however late the broken line brings it', async () => {
  const service = await startTestService()
  const [broken, next] = await Promise.all([service.connect('a'), service.connect('a')])
  const tab = await broken.createTemporaryTab()
  const paneId = tab.panes[0]!.id
  const { epoch } = await broken.acquireControl(tab.id, false)
  const type = (client: typeof next, text: string, sequence: number) =>
    client.sendInput(paneId, epoch, Buffer.from(text), { streamId: 'keys', sequence: String(sequence) })

  // A sequence counts the bytes up to the end of its text: 3, then 3 + 4 = 7, then 7 + 6 = 13. The
  // repeated 3 and 7 are not above what was received.
  await type(broken, 'one', 3)
  await type(next, 'one', 3)
  await type(next, ' two', 7)
  await type(broken, ' two', 7)
  await type(next, ' three', 13)
  await vi.waitFor(async () => expect(await screenOf(service, paneId)).toMatch(/[^e]one two three$/))
})
