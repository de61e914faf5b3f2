/*
 * Builds a complete connection profile for tests, which name only the fields they care about.
 */
import type { ConnectionProfile } from '../connection-profile'

/**
 * The changes are spread last and so win over the defaults, even with fields that the profile's
 * type lacks.
 */
export function sampleProfile(connectionId: string, changes: object = {}): ConnectionProfile {
  return {
    connectionId,
    serviceId: '',
    displayName: 'Build',
    hostnames: ['fe80::1'],
    hostKeyFingerprints: [`SHA256:${'a'.repeat(43)}`],
    sshUsername: 'ada',
    sshPort: 22,
    credentialId: '',
    credentialKind: 'system-agent',
    operatingSystem: '',
    architecture: '',
    lastKnownServiceVersion: '',
    createdAtUnixMs: '007',
    updatedAtUnixMs: '7',
    ...changes,
  }
}
