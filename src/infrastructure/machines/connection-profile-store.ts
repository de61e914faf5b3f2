/*
 * Reads, checks and rewrites the file of saved machines, together with the tombstones of removed
 * ones. Each change loads the whole file, alters the lists in memory and writes everything back;
 * nothing is cached between calls. Profiles and tombstones are validated on the way in and on the
 * way out.
 */
import { errorMessage } from '../../domain/error-message'
import {
  type ConnectionProfile,
  type ProfileTombstones,
  sortedByDisplayName,
  validateProfile,
  validateTombstones,
} from '../../domain/machines/connection-profile'
import { fieldsOf, isPlainRecord } from '../../domain/plain-record'
import { readStoreFile, writeStoreFile } from '../store-file'

const VERSION = 2

interface SavedProfiles {
  profiles: ConnectionProfile[]
  tombstones: ProfileTombstones
}

/**
 * Keeps the saved machines in one small file. Every change reads and writes it without a pause, so that no other
 * can come between. A damaged file fails every use and is left as it is.
 */
export class ConnectionProfileStore {
  constructor(private readonly path: string) {}

  list(): ConnectionProfile[] {
    return this.read().profiles
  }

  find(connectionId: string): ConnectionProfile | undefined {
    return this.list().find(profile => profile.connectionId === connectionId)
  }

  require(connectionId: string): ConnectionProfile {
    const profile = this.find(connectionId)
    if (!profile) throw new Error('Connection profile was not found.')
    return profile
  }

  tombstones(): ProfileTombstones {
    return this.read().tombstones
  }

  /**
   * Replaces the whole profile of the same id. Its tombstone goes in the same write, so a machine
   * is not saved and marked as removed at once.
   */
  save(profile: ConnectionProfile): void {
    validateProfile(profile)
    const { profiles, tombstones } = this.read()
    delete tombstones[profile.connectionId]
    this.write(sortedByDisplayName([...without(profiles, profile.connectionId), profile]), tombstones)
  }

  /**
   * An id that is not saved gets its tombstone all the same. Removing one again renews the time,
   * in milliseconds kept as text.
   */
  remove(connectionId: string): void {
    const { profiles, tombstones } = this.read()
    this.write(without(profiles, connectionId), { ...tombstones, [connectionId]: String(Date.now()) })
  }

  replaceAll(profiles: ConnectionProfile[], tombstones: ProfileTombstones): void {
    // The result is not needed, but reading throws on a damaged file, which would otherwise be
    // overwritten here.
    this.read()
    this.write(profiles, tombstones)
  }

  private read(): SavedProfiles {
    try {
      return this.readIntact()
    } catch (error) {
      throw new Error(`Cannot read the saved servers in ${this.path}: ${errorMessage(error)}`, {
        cause: error,
      })
    }
  }

  private readIntact(): SavedProfiles {
    const file = readStoreFile(this.path)
    // Before the first save there is no file, which counts as empty and not as damaged.
    if (file === undefined) return { profiles: [], tombstones: {} }
    const { version, profiles, tombstones } = fieldsOf(file)
    if (version !== VERSION || !Array.isArray(profiles) || !isPlainRecord(tombstones)) {
      throw new Error('Connection profile store is invalid.')
    }
    // One bad profile refuses the whole file. Leaving it out instead would lose it for good with
    // the next write.
    profiles.forEach(validateProfile)
    validateTombstones(tombstones)
    return { profiles, tombstones }
  }

  private write(profiles: ConnectionProfile[], tombstones: ProfileTombstones): void {
    // Checked before the file is touched, so a refused change leaves the old content. This also
    // covers replaceAll, which does not check its arguments itself.
    profiles.forEach(validateProfile)
    validateTombstones(tombstones)
    writeStoreFile(this.path, { version: VERSION, profiles, tombstones }, 2)
  }
}

function without(profiles: ConnectionProfile[], connectionId: string): ConnectionProfile[] {
  return profiles.filter(profile => profile.connectionId !== connectionId)
}
