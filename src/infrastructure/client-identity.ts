import { randomUUID } from 'node:crypto'
import { isPlainRecord } from '../domain/plain-record'
import { isUuid } from '../domain/uuid'
import { readIntactFile, writeStoreFile } from './store-file'

/** By these two ids services recognise this installation and give it back its leases. They are no secret. */
export interface ClientIdentity {
  attachmentId: string
  deviceId: string
}

/** Keeps the identity in one small file. Every use reads it anew. */
export class ClientIdentityStore {
  constructor(private readonly path: string) {}

  /** A missing or damaged file is replaced by a new identity. */
  readOrCreate(): ClientIdentity {
    const saved = this.read()
    if (saved) return saved
    const identity = { attachmentId: randomUUID(), deviceId: randomUUID() }
    writeStoreFile(this.path, identity)
    return identity
  }

  private read(): ClientIdentity | undefined {
    const value = readIntactFile(this.path)
    if (!isPlainRecord(value)) return undefined
    const { attachmentId, deviceId } = value
    return isUuid(attachmentId) && isUuid(deviceId) ? { attachmentId, deviceId } : undefined
  }
}
