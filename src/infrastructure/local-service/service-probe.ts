import { gt, valid } from 'semver'
import { isPlainRecord } from '../../domain/plain-record'
import {
  KEEPER_PROTOCOL,
  KEEPER_RUNTIME_LAYOUT,
  PROTOCOL_MAJOR,
  PROTOCOL_MINOR,
} from '../wire/protocol-versions'

/** What an installed service says of itself. */
export interface ServiceProbe {
  productVersion: string
  os: string
  architecture?: string
  protocolMajor: number
  protocolMinor: number
  keeperProtocol: number
  keeperRuntimeLayout: number
  agentIntegrationVersion?: string
}

/** Nothing when the text is JSON, but no probe. */
export function readServiceProbe(json: string): ServiceProbe | undefined {
  const value: unknown = JSON.parse(json)
  // The first services did not name these two.
  const probe = { keeperProtocol: 1, keeperRuntimeLayout: 1, ...(isPlainRecord(value) && value) }
  return isServiceProbe(probe) ? probe : undefined
}

function isServiceProbe(probe: Record<string, unknown>): probe is Record<string, unknown> & ServiceProbe {
  const { productVersion, os, architecture, agentIntegrationVersion } = probe
  return (
    typeof productVersion === 'string' &&
    typeof os === 'string' &&
    [architecture, agentIntegrationVersion].every(text => text === undefined || typeof text === 'string') &&
    [probe.protocolMajor, probe.protocolMinor, probe.keeperProtocol, probe.keeperRuntimeLayout].every(
      Number.isInteger,
    )
  )
}

export interface ServiceStatus {
  /** Null when no usable service is installed. */
  currentVersion: string | null
  targetVersion: string
  updateRequired: boolean
  /** The installed service is newer than this client, and a service is never downgraded. */
  clientUpdateRequired: boolean
  /** The update will move the files of running terminals out of the system's temporary storage. */
  temporaryRuntimeMigrationRequired: boolean
}

/** How the service of a machine, or its lack of one, stands to this build. */
export function serviceStatus(probe: ServiceProbe | undefined, targetVersion: string): ServiceStatus {
  const clientUpdateRequired =
    probe !== undefined && serviceRequiresNewerClient(probe.productVersion, targetVersion)
  return {
    // Whoever is asked to allow an update reads it. Of a machine that lies it could be any words.
    currentVersion: valid(probe?.productVersion),
    targetVersion,
    updateRequired: !clientUpdateRequired && !(probe && matchesThisBuild(probe, targetVersion)),
    clientUpdateRequired,
    temporaryRuntimeMigrationRequired:
      probe?.os === 'macos' && probe.keeperRuntimeLayout !== KEEPER_RUNTIME_LAYOUT,
  }
}

/** True when the service speaks and keeps its files exactly as this build does. */
export function matchesThisBuild(probe: ServiceProbe, productVersion: string): boolean {
  return (
    probe.productVersion === productVersion &&
    probe.protocolMajor === PROTOCOL_MAJOR &&
    probe.protocolMinor === PROTOCOL_MINOR &&
    probe.keeperProtocol === KEEPER_PROTOCOL &&
    probe.keeperRuntimeLayout === KEEPER_RUNTIME_LAYOUT
  )
}

/** A pre-release ranks below its release. Versions that are none never require anything. */
function serviceRequiresNewerClient(serviceVersion: string, clientVersion: string): boolean {
  return valid(serviceVersion) !== null && valid(clientVersion) !== null && gt(serviceVersion, clientVersion)
}
