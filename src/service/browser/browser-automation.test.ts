import { expect, test } from 'vitest'
import { openPane } from '../agents/testing/replayed-agent'
import { startTestService } from '../testing/test-service'
import { callerIn } from '../tool/testing/caller-in'

test('the deadline of a page command goes by the clock of the computer that shows the page', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const { id: workspaceId } = await client.createWorkspace(service.home, 'Test')
  const pane = await openPane(client, workspaceId, service.home)
  const ask = await callerIn(service.home, pane)
  client.on('browser-automation', ({ browserId, commandId, deadlineUnixMs }) => {
    const payloadJson = JSON.stringify({ observation: deadlineUnixMs })
    void client.browserAutomation({ operation: 'complete', browserId, commandId, payloadJson })
  })

  const inAnHour = Date.now() + 3_600_000
  await client.browserAutomation({
    operation: 'attach',
    browserId: 'page',
    paneId: pane.paneId,
    controllerId: 'window',
    payloadJson: JSON.stringify(inAnHour),
  })
  expect(Number(await ask('browser', 'overview'))).toBeGreaterThan(inAnHour)
})
