import { onTestFinished } from 'vitest'
import type { ServiceEvent } from '../../domain/service/service-event'
import { versions } from '../../generated/versions'
import { createServiceClient } from '../service-client/service-client'
import { resolveProtocolSchemaPath } from '../wire/wire-message'

/** For tests: another computer's client of a real service. It keeps every event, and closes with the test. */
export async function connectClient(socketPath: string, computer: string) {
  const client = createServiceClient(resolveProtocolSchemaPath(), {
    attachmentId: computer,
    deviceId: computer,
  })
  const events: ServiceEvent[] = []
  client.on('event', event => events.push(event))
  await client.connect(socketPath, versions.products.desktop)
  onTestFinished(() => client.close())
  return Object.assign(client, { events })
}
