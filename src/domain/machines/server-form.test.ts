/*
 * Checks how saving an edited server form turns into stored records. Each case spreads a few
 * changes over the form of one stored server, runs the result through serverFromForm, and compares
 * the whole record, so an unintended change to another field fails as well.
 */
import { expect, test } from 'vitest'
import { defaultOverride } from './local-connection-override'
import { type ServerForm, serverForm, serverFromForm } from './server-form'
import { sampleProfile } from './testing/sample-profile'

/**
 * Each list has two entries although the form shows only the first, so a case that leaves the
 * field alone proves that the second survives. The field unknown to the profile's type must
 * survive too.
 */
const edited = {
  profile: sampleProfile('id', {
    serviceId: 'known',
    hostnames: ['one', 'two'],
    hostKeyFingerprints: ['first', 'second'],
    credentialKind: 'keychain-password',
    credentialId: 'secret',
    fieldOfALaterVersion: true,
  }),
  override: {
    ...defaultOverride('id'),
    sshConfigAlias: 'work',
    identityReference: '/key',
    proxyJump: 'jump',
  },
}
/**
 * The fixed time and id make results exact: '9' must turn up as the update time, while 'new' would
 * reveal an id that was needlessly replaced.
 */
const edit = (changes: Partial<ServerForm>) =>
  serverFromForm({ ...serverForm(edited), ...changes }, edited, '9', () => 'new')
const discovered = {
  interface: 0,
  domain: '',
  name: 'jane-doe@lan',
  hostname: 'lan',
  port: 22,
  serviceId: 'found',
  protocolMajor: 2,
}

// The service id is the subtle part. With the discovered host but the stored user 'ada', nothing
// matches the find, yet account and fingerprint are unchanged, so 'known' stays. Port 23 with a
// new user matches neither, which empties it.
test.each<[Partial<ServerForm>, object]>([
  [{ name: ' Other ' }, { displayName: 'Other' }],
  [{ host: 'three' }, { hostnames: ['three'] }],
  [{ fingerprint: 'third' }, { hostKeyFingerprints: ['third'], serviceId: '' }],
  [
    { host: 'three', fingerprint: 'third' },
    { hostnames: ['three'], hostKeyFingerprints: ['third'], serviceId: '' },
  ],
  [{ username: 'bob' }, { sshUsername: 'bob', serviceId: '' }],
  [
    { discovered, host: 'lan', username: 'jane.doe' },
    { hostnames: ['lan'], sshUsername: 'jane.doe', serviceId: 'found' },
  ],
  [{ discovered, host: 'lan' }, { hostnames: ['lan'] }],
  [
    { discovered, host: 'lan', port: '23', username: 'jane.doe' },
    { hostnames: ['lan'], sshPort: 23, sshUsername: 'jane.doe', serviceId: '' },
  ],
  [{ discovered }, {}],
  [{ credentialKind: 'keychain-key' }, { credentialKind: 'keychain-key' }],
  [{ credentialKind: 'device-key' }, { credentialKind: 'device-key', credentialId: '' }],
])('%j changes %j and nothing else', (changes, changed) => {
  expect(edit(changes)).toEqual({
    ...edited,
    profile: { ...edited.profile, updatedAtUnixMs: '9', ...changed },
  })
})

test('a blank field removes what was stored', () => {
  // toStrictEqual also rejects keys that are present but undefined, so the blank fields must be
  // gone altogether.
  expect(edit({ identityFile: ' ', proxyJump: '' }).override).toStrictEqual({
    ...defaultOverride('id'),
    sshConfigAlias: 'work',
  })
})
