export type CredentialKind = 'system-agent' | 'device-key' | 'keychain-password' | 'keychain-key'

/** A saved SSH machine. It holds no secret and nothing that belongs to this device alone. */
export interface ConnectionProfile {
  connectionId: string
  serviceId: string
  displayName: string
  hostnames: string[]
  hostKeyFingerprints: string[]
  sshUsername: string
  sshPort: number
  credentialId: string
  credentialKind: CredentialKind
  operatingSystem: string
  architecture: string
  lastKnownServiceVersion: string
  createdAtUnixMs: string
  updatedAtUnixMs: string
}

/** Where a profile leads, as people write it. */
export function sshAddress({ sshUsername, hostnames, sshPort }: ConnectionProfile): string {
  return `${sshUsername}@${hostnames[0]}:${sshPort}`
}
