import { setTimeout as sleep } from 'node:timers/promises'
import { versions } from '../../generated/versions'
import type { ClientIdentityStore } from '../../infrastructure/client-identity'
import { LOCAL_SOCKET_PATH } from '../../infrastructure/local-service/installed-service'
import {
  inspectLocalService,
  isServiceOfThisBuild,
  startLocalServiceForCurrentBuild,
} from '../../infrastructure/local-service/local-service'
import { tellSSHAgent } from '../../infrastructure/local-service/tell-ssh-agent'
import { createServiceClient } from '../../infrastructure/service-client/service-client'
import { resolveProtocolSchemaPath } from '../../infrastructure/wire/wire-message'
import { computer } from '../../shell/application'
import { LOCAL_CONNECTION_KEY, type SharedConnection } from './shared-connections'
import { type UpdateNeeded, updateNeeded } from './update-needed'

const LOCAL_SERVICE_START_TIMEOUT_MS = 30_000
const RETRY_DELAY_MS = 100

/** Connects this computer's service. Only with the user's consent is it installed or updated. */
export async function reachLocalMachine(
  identities: ClientIdentityStore,
  installAllowed: boolean,
): Promise<SharedConnection | UpdateNeeded> {
  // The service asks systemd for it when a client comes.
  await tellSSHAgent()
  // To ask the service for its version takes another start of Node.js.
  const service = isServiceOfThisBuild(computer)
    ? undefined
    : await inspectLocalService(versions.products.desktop)
  const update = service && updateNeeded(service, installAllowed)
  if (update) return update
  if (!service || (computer.packaged && !service.updateRequired)) {
    try {
      return await openConnection(identities)
    } catch {
      // A service that is installed but stopped comes back by being installed again.
    }
  }
  await startLocalServiceForCurrentBuild(computer)
  return connectWhenReady(identities)
}

/** A service that has just been installed takes a while until it has taken over its terminals. */
async function connectWhenReady(identities: ClientIdentityStore): Promise<SharedConnection> {
  const deadline = performance.now() + LOCAL_SERVICE_START_TIMEOUT_MS
  for (;;) {
    try {
      return await openConnection(identities)
    } catch (error) {
      if (performance.now() > deadline) throw error
    }
    await sleep(RETRY_DELAY_MS)
  }
}

async function openConnection(identities: ClientIdentityStore): Promise<SharedConnection> {
  const client = createServiceClient(resolveProtocolSchemaPath(), identities.readOrCreate())
  const identity = await client.connect(LOCAL_SOCKET_PATH, versions.products.desktop)
  return { key: LOCAL_CONNECTION_KEY, client, identity }
}
