import type { ClientIdentity } from '../client-identity'
import { agentOperations } from './agent-operations'
import { browserOperations } from './browser-operations'
import { fileOperations } from './file-operations'
import { fileTransfers } from './file-transfers'
import { gitOperations } from './git-operations'
import { machineOperations } from './machine-operations'
import { ServiceConnection } from './service-connection'
import { terminalOperations } from './terminal-operations'
import { workspaceOperations } from './workspace-operations'

/** A connection with everything that can be asked of a service. Each attempt to connect gets a new one. */
export type ServiceClient = ReturnType<typeof createServiceClient>

/** Fails when the schema cannot be read. */
export function createServiceClient(schemaPath: string, identity: ClientIdentity) {
  const connection = new ServiceConnection(schemaPath, identity)
  return Object.assign(connection, {
    ...workspaceOperations(connection),
    ...terminalOperations(connection),
    ...fileOperations(connection),
    ...fileTransfers(connection),
    ...gitOperations(connection),
    ...browserOperations(connection),
    ...agentOperations(connection),
    ...machineOperations(connection),
  })
}
