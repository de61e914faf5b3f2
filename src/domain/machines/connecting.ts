import type { ServiceSnapshot } from '../workspaces/snapshot'

/** Who answered the handshake. */
export interface ServiceIdentity {
  serviceId: string
  serviceVersion: string
  os: string
  architecture: string
  capabilities: string[]
}

export type MachineConnectResult = ConnectedMachine | ServiceUpdateRequired | ClientUpdateRequired

export interface ConnectedMachine {
  identity: ServiceIdentity
  snapshot: ServiceSnapshot
}

export interface ServiceUpdateRequired {
  updateRequired: true
  currentVersion: string | null
  targetVersion: string
  temporaryRuntimeMigrationRequired: boolean
}

/** The machine's service is newer than this client, and a service is never downgraded. */
export interface ClientUpdateRequired {
  clientUpdateRequired: true
  serverVersion: string
  clientVersion: string
}
