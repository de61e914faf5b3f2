/*
 * Saves profile documents through a client of a test service, and checks the revision count, the
 * refusals and what is left after a restart.
 */
import { expect, test } from 'vitest'
import { NO_PROFILE_POLICY, readBrowserProfiles } from '../../domain/browser/browser-profiles'
import { startTestService } from '../testing/test-service'

/**
 * Each call makes a new id, so two profiles clash just where a test repeats the same one.
 */
const profile = (name: string) => ({
  id: crypto.randomUUID(),
  name,
  color: '#3b82f6',
  policy: NO_PROFILE_POLICY,
})
const document = (...names: string[]) => ({ profiles: names.map(profile), defaultPolicy: NO_PROFILE_POLICY })

test('profiles are kept for all clients, and nobody overwrites what they have not seen', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const work = document('Work')
  const { browserProfilesJson } = await client.saveBrowserProfiles(work, 0)
  expect(readBrowserProfiles(browserProfilesJson)).toEqual({ revision: 1, ...work })
  // The list is at revision 1 by now. An empty document is valid in itself, so the old revision is
  // what refuses it.
  await expect(client.saveBrowserProfiles(document(), 0)).rejects.toMatchObject({ name: 'STALE_REVISION' })

  // Each breaks one rule: an empty name, 41 characters, 25 profiles, an id used twice, a color
  // that is a word.
  const refused = [
    document(''),
    document('x'.repeat(41)),
    document(...Array.from({ length: 25 }, (_, index) => `Profile ${index}`)),
    { ...work, profiles: [...work.profiles, ...work.profiles] },
    { profiles: [{ ...profile('Work'), color: 'red' }], defaultPolicy: NO_PROFILE_POLICY },
  ]
  // They name the current revision, so their content must be the reason for the refusal.
  for (const record of refused) {
    await expect(client.saveBrowserProfiles(record, 1)).rejects.toMatchObject({ name: 'INVALID_ARGUMENT' })
  }
  await service.restart()
  const snapshot = await (await service.connect('a')).getSnapshot()
  // Still revision 1: no refused document was counted.
  expect(readBrowserProfiles(snapshot.browserProfilesJson)).toEqual({ revision: 1, ...work })
})
