import { join } from 'node:path'
import {
  type BrowserStorageScope,
  browserPartition,
  browserProfileKey,
  CONTINUATION_PARTITION_PREFIX,
} from '../../domain/browser/browser-profiles'
import { isPlainRecord } from '../../domain/plain-record'
import { readIntactFile, writeStoreFile } from '../../infrastructure/store-file'
import { removePartitions } from '../../shell/sites/partition-folders'

/** Where the sign-ins of a profile are that may be newer than those on its machine. */
interface HeldProfileNote {
  partition: string
  generation: string
  /** Of the machine's sign-ins, on which these rest. */
  revision: number
}

/**
 * Notes of the profiles that this computer holds. They outlive a sudden end, and a machine out of reach; those of this
 * computer's own machine also the end of the continuation, after which the sign-ins simply stay where they are.
 */
export class HeldProfileNotes {
  private readonly path: string

  constructor(dataFolder: string) {
    this.path = join(dataFolder, 'browser-continuation.json')
  }

  all(): Record<string, HeldProfileNote> {
    const notes = readIntactFile(this.path)
    return isPlainRecord(notes)
      ? Object.fromEntries(
          Object.entries(notes).filter((entry): entry is [string, HeldProfileNote] => isNote(entry[1])),
        )
      : {}
  }

  of(scope: BrowserStorageScope): HeldProfileNote | undefined {
    return this.all()[heldId(scope)]
  }

  /** Where pages find the sign-ins of a profile. */
  partitionOf(scope: BrowserStorageScope): string {
    const stayed = scope.local && !scope.continuationGeneration ? this.of(scope) : undefined
    return stayed?.partition ?? browserPartition(scope)
  }

  set(profile: string, note: HeldProfileNote): void {
    writeStoreFile(this.path, { ...this.all(), [profile]: note })
  }

  remove(profile: string): void {
    const { [profile]: removed, ...others } = this.all()
    if (removed) writeStoreFile(this.path, others)
  }
}

export function heldId({ serviceId, browserProfileId }: BrowserStorageScope): string {
  return `${serviceId}:${browserProfileKey(browserProfileId)}`
}

function isNote(value: unknown): value is HeldProfileNote {
  return (
    isPlainRecord(value) &&
    typeof value.partition === 'string' &&
    typeof value.generation === 'string' &&
    typeof value.revision === 'number'
  )
}

/** Removes the sign-ins that earlier runs have loaded, apart from those that no machine may have. */
export function removeStalePartitions(dataFolder: string): Promise<void> {
  const spared = Object.values(new HeldProfileNotes(dataFolder).all()).map(({ partition }) => partition)
  return removePartitions(CONTINUATION_PARTITION_PREFIX, spared)
}
