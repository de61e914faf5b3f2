import { expect, test } from 'vitest'
import { startTestService } from '../testing/test-service'

test('of two clients that rearrange the same view, the later one must look again', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const layoutJson = '{"groups" : [ ], "b":1}'
  const { workbenchViewsJson } = await client.saveWorkbenchView(
    { workspaceId: null, revision: 9, layoutJson },
    0,
  )
  expect(workbenchViewsJson.map(text => JSON.parse(text))).toEqual([
    { workspaceId: null, revision: 1, layoutJson },
  ])
  await expect(client.saveWorkbenchView({ workspaceId: null, layoutJson: '' }, 0)).rejects.toMatchObject({
    name: 'STALE_REVISION',
  })
  await expect(client.saveWorkbenchView({ workspaceId: 'gone', layoutJson: '' }, 0)).rejects.toMatchObject({
    name: 'ENTITY_NOT_FOUND',
  })
  await service.restart()
  expect((await (await service.connect('a')).getSnapshot()).workbenchViewsJson).toEqual(workbenchViewsJson)
})
