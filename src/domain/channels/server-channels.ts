/*
 * Gives the page's calls about servers their signatures and channel names: connection profiles,
 * local overrides, host key scans, credentials, sync and Bonjour discovery. A page can fetch the
 * profile list once and then replace it with what the push carries, since both have the same array
 * type. Apart from the helpers of `./channel`, the imports are types alone and leave nothing
 * behind at run time.
 */
import type { BonjourService } from '../discovery/bonjour-service'
import type { CloudSyncStatus, CredentialPlace, CredentialSaveRequest } from '../machines/cloud-sync'
import type { ConnectionProfile, HostKeyFingerprint } from '../machines/connection-profile'
import type { LocalConnectionOverride } from '../machines/local-connection-override'
import { pushed, request } from './channel'

/**
 * Credentials go one way: they can be saved and removed, but no entry reads one back. The override
 * getter admits undefined, so a caller has to cope with a connection that has none.
 */
export const serverChannels = {
  listConnectionProfiles: request<() => ConnectionProfile[]>('profiles:list'),
  saveConnectionProfile: request<(profile: ConnectionProfile) => void>('profiles:save'),
  removeConnectionProfile: request<(profileId: string) => void>('profiles:remove'),
  saveLocalConnectionOverride: request<(override: LocalConnectionOverride) => void>(
    'profiles:save-local-override',
  ),
  getLocalConnectionOverride: request<(connectionId: string) => LocalConnectionOverride | undefined>(
    'profiles:get-local-override',
  ),
  removeLocalConnectionOverride: request<(connectionId: string) => void>('profiles:remove-local-override'),
  scanSSHHostKeys:
    request<(host: string, port: number, proxyJump?: string) => HostKeyFingerprint[]>(
      'profiles:scan-host-keys',
    ),
  saveCredential: request<(credential: CredentialSaveRequest) => void>('credentials:save'),
  removeCredential: request<(credential: CredentialPlace) => void>('credentials:remove'),
  getAppleSyncStatus: request<() => CloudSyncStatus>('sync:status'),
  syncConnectionProfiles: request<() => ConnectionProfile[]>('sync:profiles'),
  discoverBonjourServices: request<() => BonjourService[]>('bonjour:discover'),
}

export const serverPushes = {
  /** The whole list, after a save, a removal or a sync in any window. */
  onConnectionProfilesChanged: pushed<ConnectionProfile[]>('profiles:changed'),
  /** The user has given it up in some window, with all that is unsaved there. */
  onServerForgotten: pushed<string>('profiles:forgotten'),
}
