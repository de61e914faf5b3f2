import { createRequire } from 'node:module'
import type { PasskeyStatus } from '../../domain/passkeys/passkey-status'
import type { Box } from '../../shell/box'
import { nativePart } from '../native-part'

/** The system's passkeys. It keeps the keys, and asks the user. */
export interface PasskeyProvider {
  status(): PasskeyStatus
  /**
   * Takes a request and gives a result, both in JSON. The window that shows the site belongs to Chromium; all that a
   * question of the system can know is where it stands.
   */
  request(request: string, window: Box): Promise<string>
  /** Ends what has been requested. */
  cancel(): void
}

/** Throws when the module is not there, and looks for it again the next time. */
export function nativePasskeyProvider(): PasskeyProvider | undefined {
  if (process.platform !== 'darwin') return undefined
  return createRequire(import.meta.url)(nativePart('quillfen_passkeys.node')) as PasskeyProvider
}

/** A user who has refused is told so by the system when a site asks. */
export function isUsable(status: PasskeyStatus): boolean {
  return status !== 'unsupported' && status !== 'entitlement-required'
}
