/*
 * Answers the requests by which pages read, save, forget and discover SSH servers and store their
 * credentials. What a page sends is checked before it reaches a store of the saved machines. When
 * the profiles change, the windows get the whole new list and the main process an event. When the
 * login or the way to a server changes, its connection and tunnels are closed as well, since they
 * were opened with the former settings.
 */
import { type serverChannels, serverPushes } from '../../domain/channels/server-channels'
import {
  isSameLogin,
  STORED_CREDENTIAL_KINDS,
  validateProfile,
} from '../../domain/machines/connection-profile'
import {
  isSameWay,
  validateLocalConnectionOverride,
  validateProxyJump,
} from '../../domain/machines/local-connection-override'
import { cloudSyncStatus, syncProfiles } from '../../infrastructure/cloud/profile-sync'
import { isStorableSecret } from '../../infrastructure/machines/keychain-credential-store'
import { createEvent } from '../../shell/subscription'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireId, requireObject, requireOneOf, requirePort } from '../hub/validators'
import { pushToWindows } from '../windows/push-to-windows'
import { type SavedMachines, SETTINGS_CHANGED } from './saved-machines'
import { remoteConnectionKey, type SharedConnections } from './shared-connections'
import type { SSHTunnels } from './ssh-tunnels'

const profilesAnnounced = createEvent()

/** The list of saved machines may have changed. */
export const savedMachinesChanged = profilesAnnounced.on

const serversForgotten = createEvent<string>()

/** The user has given a server up, with all that is unsaved there. */
export const serverForgotten = serversForgotten.on

/** The answers to what pages ask in order to add, edit, find and forget servers. */
export function serverRequests(
  connections: SharedConnections,
  { profiles, overrides, syncedCredentials, findCloudHelper }: SavedMachines,
  tunnels: SSHTunnels,
): RequestHandlers<typeof serverChannels> {
  // Call this after the store has changed, since the list that the windows get is read here.
  const announceProfiles = () => {
    pushToWindows(serverPushes.onConnectionProfilesChanged, profiles.list())
    profilesAnnounced.emit()
  }
  // Without an open connection dismiss does nothing, but the tunnels are closed all the same.
  const disconnect = (id: string, reason: string) => {
    connections.dismiss(remoteConnectionKey(id), reason)
    tunnels.closeForProfile(id)
  }
  // An open connection would go on with the former settings, and so would the transfers that it starts.
  const connectAnew = (id: string) => disconnect(id, SETTINGS_CHANGED)

  return {
    listConnectionProfiles: () => profiles.list(),
    saveConnectionProfile: async (_from, profile) => {
      validateProfile(profile)
      // Read before the save, or the new profile would be compared with itself.
      const before = profiles.find(profile.connectionId)
      profiles.save(profile)
      announceProfiles()
      if (before && !isSameLogin(before, profile)) connectAnew(profile.connectionId)
      // Nothing would lead to it any more.
      const unused = before?.credentialId !== profile.credentialId && before?.credentialId
      // From credential "a" to "b", or to none, this removes "a". With the same id, or for a new
      // profile, there is nothing to remove.
      if (unused) await syncedCredentials.removeEverywhere(unused)
    },
    removeConnectionProfile: async (_from, profileId) => {
      const id = requireId(profileId, 'profileId')
      // The id is taken while the profile still exists. If the removal of the credential fails,
      // the profile stays, and the user can try again.
      const credentialId = profiles.find(id)?.credentialId
      if (credentialId) await syncedCredentials.removeEverywhere(credentialId)
      // No pause from here on: a connect that ends later finds no profile, and one that has ended is closed.
      profiles.remove(id)
      announceProfiles()
      disconnect(id, '')
      overrides.remove(id)
      serversForgotten.emit(id)
      pushToWindows(serverPushes.onServerForgotten, id)
    },
    saveLocalConnectionOverride: (_from, override) => {
      validateLocalConnectionOverride(override)
      const before = overrides.get(override.connectionId)
      overrides.save(override)
      // A server without an earlier override is compared as undefined. An override that leads the
      // same way leaves the connection open.
      if (!isSameWay(before, override)) connectAnew(override.connectionId)
    },
    getLocalConnectionOverride: (_from, id) => overrides.get(requireId(id, 'connectionId')),
    removeLocalConnectionOverride: (_from, id) => overrides.remove(requireId(id, 'connectionId')),
    scanSSHHostKeys: async (_from, host, port, jump) => {
      if (typeof host !== 'string') throw new Error('Invalid SSH host.')
      // A page may send null for no jump; the check and the scan both get undefined then.
      const proxyJump = jump ?? undefined
      const checkedPort = requirePort(port)
      validateProxyJump(proxyJump)
      const { scanSSHHostKeys } = await import('../../infrastructure/ssh/scan-host-keys')
      return scanSSHHostKeys(host, checkedPort, proxyJump)
    },
    saveCredential: (_from, request) => {
      const place = requireCredentialPlace(request)
      const fields = requireObject(request)
      const kind = requireOneOf(fields.kind, STORED_CREDENTIAL_KINDS, 'Credential kind is invalid.')
      if (!isStorableSecret(fields.secret)) throw new Error('Credential secret is invalid.')
      return syncedCredentials.save({ ...place, kind, secret: fields.secret })
    },
    removeCredential: (_from, request) => syncedCredentials.remove(requireCredentialPlace(request)),
    getAppleSyncStatus: () => cloudSyncStatus(findCloudHelper),
    syncConnectionProfiles: async () => {
      // The list is announced after a failure, too, and the failure still reaches the page that
      // asked.
      await syncProfiles(profiles, findCloudHelper).finally(announceProfiles)
      return profiles.list()
    },
    discoverBonjourServices: async () => {
      const { discoverBonjourServices } = await import('../../infrastructure/discovery/discover-services')
      return discoverBonjourServices()
    },
  }
}

function requireCredentialPlace(request: unknown) {
  const { credentialId, synchronize } = requireObject(request)
  // Only true itself turns synchronizing on: a missing value, 1 or "true" gives false.
  return { credentialId: requireId(credentialId, 'credentialId'), synchronize: synchronize === true }
}
