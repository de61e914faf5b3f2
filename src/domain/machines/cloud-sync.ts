import {
  type ConnectionProfile,
  isUnixMs,
  type ProfileTombstones,
  type StoredCredentialKind,
  sortedByDisplayName,
} from './connection-profile'

export interface CloudSyncStatus {
  /** Whether the cloud profile helper is installed. */
  available: boolean
  /** In the helper's words. Only "available" lets a sync run. */
  accountStatus: string
}

export interface CredentialPlace {
  credentialId: string
  /** Kept through the cloud profile helper instead of on this device. */
  synchronize: boolean
}

export interface CredentialSaveRequest extends CredentialPlace {
  kind: StoredCredentialKind
  secret: string
}

/** All that one side knows about the saved machines. */
export interface ProfileRecords {
  profiles: ConnectionProfile[]
  tombstones: ProfileTombstones
}

/** Of each machine the latest record wins, whole. A tie goes to a removal, and else to this device. */
export function mergeConnectionProfiles(local: ProfileRecords, remote: ProfileRecords): ProfileRecords {
  const tombstones = { ...local.tombstones }
  for (const [id, removedAt] of Object.entries(remote.tombstones)) {
    if (isLater(removedAt, tombstones[id])) tombstones[id] = removedAt
  }
  const latest = new Map<string, ConnectionProfile>()
  for (const profile of [...local.profiles, ...remote.profiles]) {
    const { connectionId, updatedAtUnixMs } = profile
    if (isLater(updatedAtUnixMs, latest.get(connectionId)?.updatedAtUnixMs)) latest.set(connectionId, profile)
  }
  for (const [id, { updatedAtUnixMs }] of latest) {
    if (isLater(updatedAtUnixMs, tombstones[id])) delete tombstones[id]
    else latest.delete(id)
  }
  return { profiles: sortedByDisplayName([...latest.values()]), tombstones }
}

function isLater(time: string, other: string | undefined): boolean {
  if (!other) return true
  if (!isUnixMs(time) || !isUnixMs(other)) throw new Error('Profile timestamp is invalid.')
  return BigInt(time) > BigInt(other)
}
