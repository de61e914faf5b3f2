import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readUntilKnown } from '../../domain/share-reads'

const CIPHER = 'aes-256-gcm'
const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16

/** By how much sealing makes anything longer. */
export const SEAL_BYTES = NONCE_BYTES + TAG_BYTES

/** Encrypts under a random key of this name, which only the system's key store holds. */
export class SealingKey {
  /** After a failure it is fetched again: the user may unlock the store a moment later. */
  readonly fetch: () => Promise<Buffer>

  constructor(name: string) {
    this.fetch = readUntilKnown(() => fetchKey(name))
  }

  async seal(content: string | Uint8Array): Promise<Buffer> {
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv(CIPHER, await this.fetch(), nonce)
    return Buffer.concat([nonce, cipher.update(content), cipher.final(), cipher.getAuthTag()])
  }

  /** Fails for what was changed, or sealed under another key. */
  async unseal(sealed: Uint8Array): Promise<Buffer> {
    const nonce = sealed.subarray(0, NONCE_BYTES)
    const decipher = createDecipheriv(CIPHER, await this.fetch(), nonce, { authTagLength: TAG_BYTES })
    decipher.setAuthTag(sealed.subarray(-TAG_BYTES))
    return Buffer.concat([decipher.update(sealed.subarray(NONCE_BYTES, -TAG_BYTES)), decipher.final()])
  }
}

async function fetchKey(name: string): Promise<Buffer> {
  const { keepPassword } =
    process.platform === 'darwin' ? await import('./keychain') : await import('./secret-service')
  const proposal = randomBytes(KEY_BYTES).toString('hex')
  const kept = Buffer.from(await keepPassword('Quillfen Terminal', name, proposal), 'hex')
  if (kept.length !== KEY_BYTES) throw new Error('The key in the key store is damaged.')
  return kept
}
