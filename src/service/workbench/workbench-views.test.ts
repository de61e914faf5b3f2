/*
 * Checks against a test service that saving a workbench view keeps its text, counts its revisions
 * and refuses stale, unknown or oversized ones.
 */
import { expect, test } from 'vitest'
import { startTestService } from '../testing/test-service'

test('of two clients that rearrange the same view, the later one must look again', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  // The odd spacing shows whether the text is kept as it was sent.
  const layoutJson = '{"groups" : [ ], "b":1}'
  // The revision in the record is ignored. The 0 after it says that the client knows of no view
  // yet, so the stored one becomes 1.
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

test('views that would make the snapshot too large are refused before they are stored', async () => {
  const client = await (await startTestService()).connect('a')
  // Nine times the 1 MiB that a single view may take.
  const layoutJson = 'x'.repeat(9 * 1024 * 1024)
  await expect(client.saveWorkbenchView({ workspaceId: null, layoutJson }, 0)).rejects.toMatchObject({
    name: 'INVALID_ARGUMENT',
  })
  expect((await client.getSnapshot()).workbenchViewsJson).toEqual([])
})
