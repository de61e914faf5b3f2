/*
 * Builds the lease under which ssh connects to a saved machine. The host-key lease comes first,
 * and its override is then extended with a private agent for a stored key, or with an askpass
 * adapter for another stored secret. Profiles without a stored secret keep the override as it is.
 * One broker serves all password logins of an instance.
 */
import { type ConnectionProfile, storesSecret } from '../../domain/machines/connection-profile'
import {
  type LocalConnectionOverride,
  overrideInForce,
} from '../../domain/machines/local-connection-override'
import type { CredentialReader } from '../machines/keychain-credential-store'
import { CredentialBroker } from './credential-broker'
import { preparePasswordAdapter } from './password-adapter'
import { createPinnedHostKeyLease } from './pinned-host-keys'
import { startPrivateAgent } from './private-agent'
import { sshFolders } from './ssh-folders'
import type { SSHLease, SSHOverride } from './ssh-options'
import { destinationOf, resolveRoute } from './ssh-route'

/** Prepares what ssh needs to trust a saved machine and to log in there. */
export class PinnedSSH {
  private readonly folders
  private readonly broker

  /** The broker serves only what is on this device. `credentials` may fetch a secret and put it there. */
  constructor(
    dataFolder: string,
    onThisDevice: CredentialReader,
    private readonly credentials = onThisDevice,
  ) {
    this.folders = sshFolders(dataFolder)
    this.broker = new CredentialBroker(this.folders.brokerSocket, onThisDevice)
  }

  /** Checks the host key anew each time, before any secret is touched. A failure leaves nothing behind. */
  async prepare(profile: ConnectionProfile, stored?: LocalConnectionOverride): Promise<SSHLease> {
    const trust = await createPinnedHostKeyLease(
      profile,
      overrideInForce(profile, stored),
      this.folders.trust,
    )
    try {
      const credential = await this.lendCredential(profile, trust.override)
      const dispose = () => {
        trust.dispose()
        credential.dispose()
      }
      return { override: credential.override, dispose }
    } catch (error) {
      // The caller gets no lease to dispose of when this fails, so the known-hosts file must go
      // here.
      trust.dispose()
      throw error
    }
  }

  private async lendCredential(profile: ConnectionProfile, override: SSHOverride): Promise<SSHLease> {
    const { credentialKind, credentialId } = profile
    if (!storesSecret(credentialKind)) return { override, dispose() {} }
    // For a password only its presence matters here: this read may bring it onto the device, where
    // the broker reads it again when ssh asks.
    const secret = await this.credentials.read(credentialId)
    if (secret === null) throw new Error('Credential is still syncing or unavailable on this Mac.')

    if (credentialKind === 'keychain-key') {
      const { socket, dispose } = await startPrivateAgent(this.folders.agents, secret)
      return { override: { ...override, identityAgent: socket, useSSHAgent: true }, dispose }
    }
    // The adapter answers only a prompt that names this login, so it must be the one that ssh
    // resolves.
    const { login } = await resolveRoute(destinationOf(profile, override))
    const socket = await this.broker.start()
    // Called for each ssh, because a word is used up by its first fetch.
    const askpass = preparePasswordAdapter(this.folders.adapters, login, socket, () =>
      this.broker.lend(credentialId),
    )
    // The broker stays open for other logins, and unused words expire by themselves.
    return { override: { ...override, askpass }, dispose() {} }
  }
}
