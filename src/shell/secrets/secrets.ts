import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readUntilKnown } from '../../domain/share-reads'

const CIPHER = 'aes-256-gcm'
const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16

/** Encrypts small texts under one random key, which only the system's key store holds. */
export const secrets = {
  /** False without a key store, and while it stays locked. The desktop may ask the user to unlock it. */
  ready: (): Promise<boolean> =>
    sealingKey().then(
      () => true,
      () => false,
    ),

  async seal(text: string): Promise<Uint8Array> {
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv(CIPHER, await sealingKey(), nonce)
    return Buffer.concat([nonce, cipher.update(text), cipher.final(), cipher.getAuthTag()])
  },

  /** Fails for what was changed, or sealed under another key. */
  async unseal(sealed: Uint8Array): Promise<string> {
    const nonce = sealed.subarray(0, NONCE_BYTES)
    const cipher = createDecipheriv(CIPHER, await sealingKey(), nonce, { authTagLength: TAG_BYTES })
    cipher.setAuthTag(sealed.subarray(-TAG_BYTES))
    return Buffer.concat([cipher.update(sealed.subarray(NONCE_BYTES, -TAG_BYTES)), cipher.final()]).toString()
  },
}

/** After a failure it is fetched again: the user may unlock the store a moment later. */
const sealingKey = readUntilKnown(async () => {
  const { keepPassword } =
    process.platform === 'darwin' ? await import('./keychain') : await import('./secret-service')
  const proposal = randomBytes(KEY_BYTES).toString('hex')
  const kept = Buffer.from(await keepPassword('Quillfen Terminal', 'Stored credentials', proposal), 'hex')
  if (kept.length !== KEY_BYTES) throw new Error('The key in the key store is damaged.')
  return kept
})
