/*
 * Finds the cloud profile helper and turns its JSON replies into typed answers. The search takes a
 * path from the environment or the bundled place, and the signature check must succeed before a
 * bridge is made. Each method of the bridge then goes through `request`, which starts the helper
 * once per call, so no state is kept between calls beyond the path. Replies are checked here
 * before callers see them.
 */
import { statSync } from 'node:fs'
import { isAbsolute, join } from 'node:path'
import type { ProfileRecords } from '../../domain/machines/cloud-sync'
import {
  type StoredCredentialKind,
  validateProfile,
  validateTombstones,
} from '../../domain/machines/connection-profile'
import { fieldsOf, isPlainRecord } from '../../domain/plain-record'
import { askHelper } from './ask-helper'
import { verifyHelperSignature } from './helper-signature'

const BUNDLED_HELPER =
  '../Helpers/Quillfen Cloud Profile Helper.app/Contents/MacOS/quilfen-cloud-profile-helper'

/** Gives the way to the helper, or undefined when none is installed. */
export type FindCloudHelper = () => Promise<CloudProfileBridge | undefined>

/** Looks for the helper and checks its signature, both anew at every call. */
export async function cloudProfileBridge(
  resources: string,
  verifySignature: (path: string) => Promise<void> = verifyHelperSignature,
): Promise<CloudProfileBridge | undefined> {
  const named = process.env.QUILFEN_CLOUD_HELPER_PATH ?? ''
  // A relative path in the variable is ignored like a missing one. The bundled place lies beside
  // the resources: `/App/Resources` leads to `/App/Helpers/...`.
  const path = isAbsolute(named) ? named : join(resources, BUNDLED_HELPER)
  // Nothing there, or something that is no file, means "not installed". A file with a bad
  // signature makes the call fail instead, so callers can tell the two apart.
  if (!statSync(path, { throwIfNoEntry: false })?.isFile()) return undefined
  await verifySignature(path)
  return new CloudProfileBridge(path)
}

/** Speaks to the separately signed program that keeps profiles and secrets in the user's iCloud account. */
export class CloudProfileBridge {
  constructor(private readonly path: string) {}

  async accountStatus(): Promise<string> {
    const { status } = await this.request('account-status')
    if (typeof status !== 'string') throw new Error('Cloud profile helper account status is invalid.')
    return status
  }

  async pull(): Promise<ProfileRecords> {
    const { profiles, tombstones } = await this.request('pull')
    if (!Array.isArray(profiles)) throw new Error('Cloud profile helper response is invalid.')
    // Tombstones are one record with a text for each time. A list or a numeric time is refused
    // before the finer validation.
    if (!isPlainRecord(tombstones) || Object.values(tombstones).some(time => typeof time !== 'string')) {
      throw new Error('Cloud profile helper tombstones are invalid.')
    }
    // The results of the validators are not used, so they can stop a pull only by throwing.
    profiles.forEach(validateProfile)
    validateTombstones(tombstones)
    return { profiles, tombstones }
  }

  async push({ profiles, tombstones }: ProfileRecords): Promise<void> {
    // The reply has no fields of interest, but it must still be there: a bare `null` fails in
    // `request`.
    await this.request('push', { profiles, tombstones })
  }

  async saveCredential(credentialId: string, kind: StoredCredentialKind, secret: string): Promise<void> {
    await this.request('credential-save', { credentialId, kind, secret, synchronizable: true })
  }

  async readCredential(credentialId: string): Promise<string | null> {
    const { secret } = await this.request('credential-read', { credentialId })
    // Null is a proper answer and says that there is no secret. A reply without the field gives
    // undefined and is an error.
    if (secret === null || typeof secret === 'string') return secret
    throw new Error('Cloud profile helper credential response is invalid.')
  }

  async removeCredential(credentialId: string): Promise<void> {
    await this.request('credential-remove', { credentialId })
  }

  private async request(operation: string, fields: object = {}): Promise<Record<string, unknown>> {
    const reply = await askHelper(this.path, { operation, ...fields })
    // JSON such as `null`, `0` or `false` ends here. An empty object passes, and the calling
    // method then misses its own field.
    if (!reply) throw new Error('Cloud profile helper response is invalid.')
    return fieldsOf(reply)
  }
}
