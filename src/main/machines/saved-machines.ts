/*
 * Holds the stores that describe SSH machines, all kept in one data folder, and prepares ssh
 * options from them. Whoever dials keeps the profile and override that it started with, and passes
 * them to stillSaved after waiting, so that a result is not applied to settings that have changed
 * meanwhile.
 */
import { join } from 'node:path'
import { type ConnectionProfile, isSameLogin } from '../../domain/machines/connection-profile'
import { isSameWay } from '../../domain/machines/local-connection-override'
import type { FindCloudHelper } from '../../infrastructure/cloud/cloud-profile-bridge'
import { SyncedCredentials } from '../../infrastructure/cloud/synced-credentials'
import { readLocalServiceId } from '../../infrastructure/local-service/installed-service'
import { ConnectionProfileStore } from '../../infrastructure/machines/connection-profile-store'
import {
  KeychainCredentialStore,
  type Sealing,
} from '../../infrastructure/machines/keychain-credential-store'
import { LocalConnectionOverrideStore } from '../../infrastructure/machines/local-connection-override-store'
import { MachineIdStore } from '../../infrastructure/machines/machine-id-store'
import type { PinnedSSH } from '../../infrastructure/ssh/pinned-ssh'
import type { SSHLease, SSHOverride } from '../../infrastructure/ssh/ssh-options'

export const SETTINGS_CHANGED = 'The settings of the server have changed.'

/** What this device knows about its SSH machines. Nothing is read or started before it is needed. */
export class SavedMachines {
  readonly profiles
  readonly overrides
  readonly machineIds
  readonly credentials
  readonly syncedCredentials
  /**
   * Made by the first preparePinnedSSH and shared by the later ones.
   */
  private ssh: PinnedSSH | undefined

  constructor(
    private readonly dataFolder: string,
    sealing: Sealing,
    readonly findCloudHelper: FindCloudHelper,
  ) {
    this.profiles = new ConnectionProfileStore(join(dataFolder, 'connections.json'))
    this.overrides = new LocalConnectionOverrideStore(join(dataFolder, 'connection-overrides.json'))
    // The function is handed over uncalled, so the local service's id is not read during
    // construction.
    this.machineIds = new MachineIdStore(join(dataFolder, 'machine-ids.json'), readLocalServiceId)
    this.credentials = new KeychainCredentialStore(join(dataFolder, 'credentials.enc.json'), sealing)
    // Works on top of the same credential store, which therefore has to be created first.
    this.syncedCredentials = new SyncedCredentials(this.credentials, findCloudHelper)
  }

  /** The options with which ssh trusts the machine and logs in there. The caller disposes of them. */
  async preparePinnedSSH(profile: ConnectionProfile): Promise<SSHLease> {
    const { PinnedSSH } = await import('../../infrastructure/ssh/pinned-ssh')
    // Nothing waits between this check and the assignment, so two callers that were both loading
    // the module still share one instance.
    this.ssh ??= new PinnedSSH(this.dataFolder, this.credentials, this.syncedCredentials)
    // Read after the import, so an override saved during loading is the one used.
    return this.ssh.prepare(profile, this.overrides.get(profile.connectionId))
  }

  /** The profile as it is now. Fails when it is gone, or leads elsewhere. */
  stillSaved(dialled: ConnectionProfile, override: SSHOverride | undefined): ConnectionProfile {
    const profile = this.profiles.require(dialled.connectionId)
    const way = this.overrides.get(dialled.connectionId)
    // Compares the login and the way there, not whole records. The current profile is returned, so
    // a caller that saves should build on it, or it would undo edits made since dialling.
    if (isSameLogin(profile, dialled) && isSameWay(way, override)) return profile
    throw new Error(SETTINGS_CHANGED)
  }
}
