/*
 * Keeps a file of secrets by id, each sealed by the given Sealing and stored as base64 text.
 * Saving, reading and removing check the id at once and then wait for their turn in one queue.
 * Within a turn the file is loaded afresh, and a change writes all of it back.
 */
import { InTurn } from '../../domain/in-turn'
import { isPlainRecord } from '../../domain/plain-record'
import { isUuid } from '../../domain/uuid'
import { readStoreFile, writeStoreFile } from '../store-file'

const VERSION = 1
const MAX_SECRET_BYTES = 65_536

/** Encryption under a key that the system's key store holds. */
export interface Sealing {
  ready(): Promise<boolean>
  seal(text: string): Promise<Uint8Array>
  unseal(sealed: Uint8Array): Promise<string>
}

/** Gives the password or private key that is kept under an id, or null. */
export interface CredentialReader {
  read(credentialId: string): Promise<string | null>
}

/** Keeps passwords and private keys, each one encrypted. What is asked of it happens in the order of asking. */
export class KeychainCredentialStore implements CredentialReader {
  /**
   * Sealing and unsealing pause, so without turns a read asked for after a save could overtake it
   * and miss the new secret.
   */
  private readonly turns = new InTurn()

  constructor(
    private readonly path: string,
    private readonly sealing: Sealing,
  ) {}

  async save(credentialId: string, secret: string): Promise<void> {
    validateId(credentialId)
    if (!isStorableSecret(secret)) throw new Error('Credential is empty or too large.')
    await this.turns.run(async () => {
      await this.requireEncryption()
      const sealed = Buffer.from(await this.sealing.seal(secret)).toString('base64')
      // Loaded only after the sealing is done, so there is no pause between reading the file and
      // writing it.
      this.write({ ...this.load(), [credentialId]: sealed })
    })
  }

  async read(credentialId: string): Promise<string | null> {
    validateId(credentialId)
    return this.turns.run(async () => {
      await this.requireEncryption()
      const sealed = this.load()[credentialId]
      // An unknown id is no error. Null tells it apart from a secret that is there but cannot be
      // unsealed, which throws.
      if (!sealed) return null
      try {
        return await this.sealing.unseal(Buffer.from(sealed, 'base64'))
      } catch (cause) {
        throw new Error('The credential cannot be decrypted by this macOS Keychain.', { cause })
      }
    })
  }

  async remove(credentialId: string): Promise<void> {
    validateId(credentialId)
    // Needs no key store, so a credential can be removed even while encryption is unavailable. An
    // unknown id changes none of the others.
    await this.turns.run(() => {
      const { [credentialId]: _removed, ...others } = this.load()
      this.write(others)
    })
  }

  private async requireEncryption(): Promise<void> {
    if (!(await this.sealing.ready())) throw new Error('macOS Keychain encryption is unavailable.')
  }

  private load(): Record<string, string> {
    const file = readStoreFile(this.path)
    if (file === undefined) return {}
    const credentials = isPlainRecord(file) && file.version === VERSION && file.credentials
    // A single entry that is not text refuses the whole file, for saving and removing as well, so
    // a damaged file is not overwritten.
    if (!isPlainRecord(credentials) || Object.values(credentials).some(entry => typeof entry !== 'string')) {
      throw new Error('Credential store is invalid.')
    }
    return credentials as Record<string, string>
  }

  private write(credentials: Record<string, string>): void {
    writeStoreFile(this.path, { version: VERSION, credentials })
  }
}

/**
 * Counts bytes in UTF-8, not characters: of a letter such as é, which takes two, 32,768 are the
 * most.
 */
export function isStorableSecret(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && Buffer.byteLength(value) <= MAX_SECRET_BYTES
}

function validateId(credentialId: string): void {
  if (!isUuid(credentialId)) throw new Error('Credential id is invalid.')
}
