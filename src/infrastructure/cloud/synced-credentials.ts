import type { CredentialPlace, CredentialSaveRequest } from '../../domain/machines/cloud-sync'
import type { CredentialReader, KeychainCredentialStore } from '../machines/keychain-credential-store'
import type { CloudProfileBridge, FindCloudHelper } from './cloud-profile-bridge'

/** The secrets of this device together with those that the user's other devices share through the cloud. */
export class SyncedCredentials implements CredentialReader {
  constructor(
    private readonly local: KeychainCredentialStore,
    private readonly findHelper: FindCloudHelper,
  ) {}

  /** A shared secret is fetched once and kept on this device from then on. */
  async read(credentialId: string): Promise<string | null> {
    const kept = await this.local.read(credentialId)
    if (kept !== null) return kept
    const shared = (await (await this.findHelper())?.readCredential(credentialId)) ?? null
    if (shared !== null) await this.local.save(credentialId, shared)
    return shared
  }

  async save({ credentialId, kind, secret, synchronize }: CredentialSaveRequest): Promise<void> {
    if (!synchronize) return this.local.save(credentialId, secret)
    await (await this.requireHelper()).saveCredential(credentialId, kind, secret)
    // An older copy would be read first.
    await this.local.remove(credentialId)
  }

  async remove({ credentialId, synchronize }: CredentialPlace): Promise<void> {
    await (synchronize
      ? (await this.requireHelper()).removeCredential(credentialId)
      : this.local.remove(credentialId))
  }

  async removeEverywhere(credentialId: string): Promise<void> {
    await this.local.remove(credentialId)
    await (await this.findHelper())?.removeCredential(credentialId)
  }

  private async requireHelper(): Promise<CloudProfileBridge> {
    const helper = await this.findHelper()
    if (!helper) throw new Error('The signed Apple sync helper is required for a synchronizable credential.')
    return helper
  }
}
