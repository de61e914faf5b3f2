import { setTimeout as sleep } from 'node:timers/promises'
import { errorMessage } from '../../domain/error-message'
import type { ServiceIdentity } from '../../domain/machines/connecting'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { versions } from '../../generated/versions'
import type { ClientIdentity } from '../../infrastructure/client-identity'
import { BRIDGE_COMMAND } from '../../infrastructure/remote-service/remote-commands'
import { createServiceClient, type ServiceClient } from '../../infrastructure/service-client/service-client'
import { childProcessDuplex, startSSH } from '../../infrastructure/ssh/open-ssh-transport'
import type { SSHOverride } from '../../infrastructure/ssh/ssh-options'
import { resolveProtocolSchemaPath } from '../../infrastructure/wire/wire-message'

const REMOTE_SERVICE_START_TIMEOUT_MS = 30_000
const REMOTE_SERVICE_RETRY_DELAY_MS = 250
/** A line that has died on the way is left soon, a login that only takes long gets twice the time at the next try. */
const FIRST_LOGIN_LIMIT_MS = 10_000

/** What a service says, or ssh about it, while it is not listening yet. */
const PASSING_FAILURES = [
  'handshake timed out',
  'service connection closed',
  'connect service socket',
  'connection refused',
  'no such file or directory',
]

/** A connection to a machine's service through an ssh of its own, which ends when the client is closed. */
export interface RemoteBridge {
  client: ServiceClient
  identity: ServiceIdentity
}

/** @param limitMs for the login, with whatever the account's profile does, and the service's answer */
export async function openBridge(
  profile: ConnectionProfile,
  override: SSHOverride,
  clientIdentity: ClientIdentity,
  limitMs = REMOTE_SERVICE_START_TIMEOUT_MS,
): Promise<RemoteBridge> {
  const client = createServiceClient(resolveProtocolSchemaPath(), clientIdentity)
  // Pictures of terminals shrink to a tenth, which a slow line needs. Connections without an attachment carry files.
  const isCompressed = clientIdentity.attachmentId !== ''
  const stream = childProcessDuplex(startSSH(profile, { ...override, isCompressed }, BRIDGE_COMMAND))
  return { client, identity: await client.connectStream(stream, versions.products.desktop, limitMs) }
}

/** A service that has just been installed or restarted takes a while until it listens. */
export async function openBridgeWhenReady(
  open: (limitMs: number) => Promise<RemoteBridge>,
): Promise<RemoteBridge> {
  const deadline = performance.now() + REMOTE_SERVICE_START_TIMEOUT_MS
  for (let limitMs = FIRST_LOGIN_LIMIT_MS; ; ) {
    try {
      return await open(limitMs)
    } catch (error) {
      const reason = errorMessage(error)
      if (!PASSING_FAILURES.some(words => reason.toLowerCase().includes(words))) throw error
      if (performance.now() > deadline) {
        const seconds = REMOTE_SERVICE_START_TIMEOUT_MS / 1000
        throw new Error(`Remote service bridge did not become ready within ${seconds} seconds: ${reason}`)
      }
      if (reason.includes('handshake timed out')) limitMs *= 2
    }
    await sleep(REMOTE_SERVICE_RETRY_DELAY_MS)
  }
}
