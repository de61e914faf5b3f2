import { join } from 'node:path'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { ConnectionProfileStore } from '../../infrastructure/machines/connection-profile-store'
import {
  KeychainCredentialStore,
  type Sealing,
} from '../../infrastructure/machines/keychain-credential-store'
import { LocalConnectionOverrideStore } from '../../infrastructure/machines/local-connection-override-store'
import type { PinnedSSH } from '../../infrastructure/ssh/pinned-ssh'
import type { SSHLease } from '../../infrastructure/ssh/ssh-options'

/** What this device knows about its SSH machines. Nothing is read or started before it is needed. */
export class SavedMachines {
  readonly profiles
  readonly overrides
  readonly credentials
  private ssh: PinnedSSH | undefined

  constructor(
    private readonly dataFolder: string,
    sealing: Sealing,
  ) {
    this.profiles = new ConnectionProfileStore(join(dataFolder, 'connections.json'))
    this.overrides = new LocalConnectionOverrideStore(join(dataFolder, 'connection-overrides.json'))
    this.credentials = new KeychainCredentialStore(join(dataFolder, 'credentials.enc.json'), sealing)
  }

  /** The options with which ssh trusts the machine and logs in there. The caller disposes of them. */
  async preparePinnedSSH(profile: ConnectionProfile): Promise<SSHLease> {
    const { PinnedSSH } = await import('../../infrastructure/ssh/pinned-ssh')
    this.ssh ??= new PinnedSSH(this.dataFolder, this.credentials)
    return this.ssh.prepare(profile, this.overrides.get(profile.connectionId))
  }
}
