import { type CloudSyncStatus, mergeConnectionProfiles } from '../../domain/machines/cloud-sync'
import type { ConnectionProfileStore } from '../machines/connection-profile-store'
import type { FindCloudHelper } from './cloud-profile-bridge'

export async function cloudSyncStatus(findHelper: FindCloudHelper): Promise<CloudSyncStatus> {
  const helper = await findHelper()
  if (!helper) return { available: false, accountStatus: 'helper-unavailable' }
  return { available: true, accountStatus: await helper.accountStatus() }
}

/** When the push fails, the merged list stays on this device and travels with the next sync. */
export async function syncProfiles(
  store: ConnectionProfileStore,
  findHelper: FindCloudHelper,
): Promise<void> {
  const helper = await findHelper()
  if (!helper) throw new Error('The signed Apple profile sync helper is not installed.')
  const status = await helper.accountStatus()
  if (status !== 'available') {
    throw new Error(`Apple profile sync requires an available iCloud account (current status: ${status}).`)
  }
  const pulled = await helper.pull()
  // Read only now and written without a pause, so that what was saved during the pull is not lost.
  const merged = mergeConnectionProfiles({ profiles: store.list(), tombstones: store.tombstones() }, pulled)
  store.replaceAll(merged.profiles, merged.tombstones)
  await helper.push(merged)
}
