import { randomUUID } from 'node:crypto'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { fieldsOf } from '../../domain/plain-record'
import { readIntactFile, writeStoreFile } from '../store-file'

const VERSION = 1

interface KnownMachine {
  /** What this computer calls it. */
  machineId: string
  /** What it says of itself. */
  serviceId: string
  connectionIds: string[]
  hostKeyFingerprints: string[]
  /** Unknown of a machine that has not been connected since this is kept. */
  sshUsername?: string
}

/**
 * What this computer calls the services of other machines. What it stores for a machine, such as the sign-ins of pages
 * there, goes by that name. Every service tells its own id to the whole local network, so the id alone names only the
 * first machine that has given it. Whoever comes with it later and has another host key or account gets another name: an
 * impostor as well as an honest copy of that machine. Machines stay known when their profiles are forgotten.
 */
export class MachineIdStore {
  constructor(
    private readonly path: string,
    private readonly ownServiceId: () => string | undefined,
  ) {}

  /** `saved` are all profiles: those from before this store have their services, too. */
  idOf(profile: ConnectionProfile, serviceId: string, saved: readonly ConnectionProfile[]): string {
    const machines = this.list()
    // Before its first connection, a machine has only claimed to have that key.
    const others = saved.filter(
      other => other.connectionId !== profile.connectionId && other.lastKnownServiceVersion !== '',
    )
    for (const other of others) {
      if (isSameName(other.serviceId, serviceId)) this.find(machines, other, other.serviceId)
    }
    const { machineId } = this.find(machines, profile, serviceId)
    writeStoreFile(this.path, { version: VERSION, machines }, 2)
    return machineId
  }

  /** Adds it when it is new. */
  private find(machines: KnownMachine[], profile: ConnectionProfile, serviceId: string): KnownMachine {
    const { connectionId, hostKeyFingerprints, sshUsername } = profile
    const ofService = machines.filter(machine => machine.serviceId === serviceId)
    const known =
      ofService.find(
        machine =>
          (machine.sshUsername ?? sshUsername) === sshUsername &&
          machine.hostKeyFingerprints.some(key => hostKeyFingerprints.includes(key)),
      ) ??
      // Its user may have agreed to another host key of the same machine, the last one to which the profile has led.
      ofService.findLast(
        machine => profile.serviceId === serviceId && machine.connectionIds.includes(connectionId),
      )
    if (known) {
      known.sshUsername = sshUsername
      known.connectionIds = [...new Set([...known.connectionIds, connectionId])]
      known.hostKeyFingerprints = [...new Set([...known.hostKeyFingerprints, ...hostKeyFingerprints])]
      return known
    }
    const taken = machines.flatMap(machine => [machine.serviceId, machine.machineId])
    const isTaken = [this.ownServiceId() ?? '', ...taken].some(name => isSameName(name, serviceId))
    const machineId = isTaken ? randomUUID() : serviceId
    const added = { machineId, serviceId, connectionIds: [connectionId], hostKeyFingerprints, sshUsername }
    machines.push(added)
    return added
  }

  /** A damaged file keeps nobody from connecting: the saved profiles tell most of it. */
  private list(): KnownMachine[] {
    const { version, machines } = fieldsOf(readIntactFile(this.path))
    return version === VERSION && Array.isArray(machines) ? machines : []
  }
}

/** What is kept for a machine lies in folders, and some disks ignore letter case. */
function isSameName(one: string, other: string): boolean {
  return one.toLowerCase() === other.toLowerCase()
}
