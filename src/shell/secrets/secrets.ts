import { SealingKey } from './sealing-key'

const key = new SealingKey('Stored credentials')

/** Encrypts small texts under a key of the system's key store. */
export const secrets = {
  /** False without a key store, and while it stays locked. The desktop may ask the user to unlock it. */
  ready: (): Promise<boolean> =>
    key.fetch().then(
      () => true,
      () => false,
    ),

  seal: (text: string): Promise<Uint8Array> => key.seal(text),

  /** Fails for what was changed, or sealed under another key. */
  unseal: async (sealed: Uint8Array): Promise<string> => (await key.unseal(sealed)).toString(),
}
