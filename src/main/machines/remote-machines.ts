import type { ServiceIdentity } from '../../domain/machines/connecting'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { connectionEndpoint, defaultOverride } from '../../domain/machines/local-connection-override'
import { versions } from '../../generated/versions'
import type { ClientIdentity, ClientIdentityStore } from '../../infrastructure/client-identity'
import type { ClientBuild } from '../../infrastructure/local-service/local-service'
import { serviceStatus } from '../../infrastructure/local-service/service-probe'
import { provideRemoteArtifacts } from '../../infrastructure/remote-service/remote-artifacts'
import {
  installRemoteService,
  probeRemoteService,
  type RunRemotely,
} from '../../infrastructure/remote-service/remote-service-bootstrap'
import { runSSH } from '../../infrastructure/remote-service/run-ssh'
import type { SSHLease, SSHOverride } from '../../infrastructure/ssh/ssh-options'
import { openBridge, openBridgeWhenReady, type RemoteBridge } from './remote-bridge'
import type { SavedMachines } from './saved-machines'
import { type FileTransferHandle, remoteConnectionKey, type SharedConnection } from './shared-connections'
import { type UpdateNeeded, updateNeeded } from './update-needed'
import { waitOutRefusals } from './wait-out-refusals'

type Insist = typeof waitOutRefusals

/** Connects the services of saved machines over SSH. */
export class RemoteMachines {
  constructor(
    private readonly saved: SavedMachines,
    private readonly identities: ClientIdentityStore,
    private readonly build: ClientBuild,
  ) {}

  /**
   * Only with the user's consent is the service installed or updated. Unless a connection comes of it, nothing is
   * left behind. The profile may be edited or forgotten at any moment of this.
   */
  async reach(profileId: string, installAllowed: boolean): Promise<SharedConnection | UpdateNeeded> {
    const profile = this.saved.profiles.require(profileId)
    const stored = this.saved.overrides.get(profileId)
    // Before the user was asked, the machine has answered.
    const insist: Insist = installAllowed ? waitOutRefusals : connect => connect()
    let lease: SSHLease | undefined
    try {
      lease = await insist(() => this.saved.preparePinnedSSH(profile))
      const update = await this.ensureService(profile, lease, installAllowed, insist)
      if (!update) return await this.connect(profile, lease, insist)
      lease.dispose()
      this.saved.stillSaved(profile, stored)
      return update
    } catch (error) {
      lease?.dispose()
      // What went wrong says nothing about a machine that has been edited or forgotten since.
      this.saved.stillSaved(profile, stored)
      throw error
    }
  }

  private async ensureService(
    profile: ConnectionProfile,
    { override }: SSHLease,
    installAllowed: boolean,
    insist: Insist,
  ): Promise<UpdateNeeded | undefined> {
    const version = versions.products.desktop
    const run: RunRemotely = (command, input) =>
      insist(() => runSSH(this.saved.stillSaved(profile, override), override, command, input))
    const probe = await probeRemoteService(run)
    const status = serviceStatus(probe, version)
    const update = updateNeeded(status, installAllowed)
    if (update || !status.updateRequired) return update
    // The machine was set up anew, and gets a service with another id. This attempt may end before that answers.
    if (!probe) this.saved.profiles.save({ ...this.saved.stillSaved(profile, override), serviceId: '' })
    await installRemoteService(run, probe, version, platform => provideRemoteArtifacts(this.build, platform))
    return undefined
  }

  private async connect(
    profile: ConnectionProfile,
    { override, dispose }: SSHLease,
    insist: Insist,
  ): Promise<SharedConnection> {
    const open = (identity: ClientIdentity, limitMs?: number) =>
      openBridge(this.saved.stillSaved(profile, override), override, identity, limitMs)
    const ownIdentity = this.identities.readOrCreate()
    const { client, identity } = await openBridgeWhenReady(limitMs =>
      insist(() => open(ownIdentity, limitMs)),
    )
    try {
      client.machineId = this.remember(profile, override, identity)
    } catch (error) {
      client.close()
      throw error
    }
    return {
      key: remoteConnectionKey(profile.connectionId),
      client,
      identity: { ...identity, serviceId: client.machineId },
      closeTransport: dispose,
      // Without an attachment id the service does not take the bridge for a window.
      openFileTransfer: async () =>
        transferHandle(await open({ ...ownIdentity, attachmentId: '' }), identity),
    }
  }

  /**
   * The first connection binds the profile to its service. This is no edit of the user, so the time stays. Gives what
   * this computer calls the machine.
   */
  private remember(dialled: ConnectionProfile, override: SSHOverride, identity: ServiceIdentity): string {
    const profileId = dialled.connectionId
    const { serviceId, os, architecture, serviceVersion } = identity
    const profile = this.saved.stillSaved(dialled, override)
    if (profile.serviceId !== '' && profile.serviceId !== serviceId) {
      throw new Error('The remote service identity does not match the saved profile.')
    }
    const machineId = this.saved.machineIds.idOf(profile, serviceId, this.saved.profiles.list())
    const learnt = { serviceId, operatingSystem: os, architecture, lastKnownServiceVersion: serviceVersion }
    this.saved.profiles.save({ ...profile, ...learnt })
    this.saved.overrides.update(profileId, (current = defaultOverride(profileId)) => ({
      ...current,
      lastSuccessfulEndpoint: connectionEndpoint(dialled, override),
    }))
    return machineId
  }
}

function transferHandle({ client, identity }: RemoteBridge, expected: ServiceIdentity): FileTransferHandle {
  const close = () => client.close()
  if (identity.serviceId === expected.serviceId) return { client, close }
  close()
  throw new Error('Remote file transfer connected to an unexpected service.')
}
