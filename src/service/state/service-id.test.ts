/*
 * Blanks the id file of a running test service and restarts it: the service then shows a fresh id
 * of UUID length, and the old file survives under a new name.
 */
import { readdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { expect, test } from 'vitest'
import { startTestService } from '../testing/test-service'

test('an empty id is set aside and made anew', async () => {
  const service = await startTestService()
  writeFileSync(service.paths.serviceId, '\n')
  await service.restart()
  expect((await (await service.connect('a')).getSnapshot()).serviceId).toHaveLength(36)
  expect(readdirSync(dirname(service.paths.serviceId)).join()).toContain('service-id.unreadable-')
})
