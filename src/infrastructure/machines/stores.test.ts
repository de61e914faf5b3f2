/*
 * Tests the stores of profiles, overrides and machine names on real files in a temporary folder.
 * They cover changes that come together, damaged files, refused values and the names of machines
 * that claim the same service id. The stores take no part in each other's work; they share only
 * the folder, which is new for each test.
 */
import { randomUUID } from 'node:crypto'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import {
  defaultOverride,
  type LocalConnectionOverride,
} from '../../domain/machines/local-connection-override'
import { sampleProfile } from '../../domain/machines/testing/sample-profile'
import { ConnectionProfileStore } from './connection-profile-store'
import { LocalConnectionOverrideStore } from './local-connection-override-store'
import { MachineIdStore } from './machine-id-store'

let folder: string
let profiles: ConnectionProfileStore
let overrides: LocalConnectionOverrideStore

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quillfen-'))
  profiles = new ConnectionProfileStore(join(folder, 'connections.json'))
  overrides = new LocalConnectionOverrideStore(join(folder, 'overrides.json'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const profile = (changes: object = {}) => sampleProfile(randomUUID(), changes)

test('saves and removals at once lose nothing, and a save takes back a removal', async () => {
  // The letters stand out of order and in mixed case, so the list below also proves the sorting.
  // The first four, B, a, D and c, are never removed.
  const all = Array.from({ length: 20 }, (_, index) =>
    profile({ displayName: 'BaDcFeHgJiLkNmPoRqTs'[index] }),
  )
  await Promise.all(
    all.map(async (one, index) => {
      // The save itself is done at once. Awaiting it lets the other saves run before this one's
      // removal, so the changes interleave.
      await profiles.save(one)
      if (index >= 4) profiles.remove(one.connectionId)
    }),
  )
  // Number 5 is the e, removed above and now back with a field that this version does not know,
  // which has to be kept.
  profiles.save({ ...all[5]!, later: 'field' } as ConnectionProfile)
  expect(profiles.list().map(({ displayName }) => displayName)).toEqual(['a', 'B', 'c', 'D', 'e'])
  expect(profiles.require(all[5]!.connectionId)).toHaveProperty('later')
  // Sixteen were removed, from 4 to 19, and saving one again took its tombstone away.
  expect(Object.keys(profiles.tombstones())).toHaveLength(15)
})

test.each([
  ['{"version": 2, "prof', /JSON/],
  ['{"version": "2", "profiles": [], "tombstones": {}}', 'Connection profile store is invalid.'],
  ['{"version": 2, "profiles": [null], "tombstones": {}}', 'Connection profile is invalid.'],
  ['{"version": 2, "profiles": [], "tombstones": {"a": "1"}}', 'Connection profile tombstone is invalid.'],
])('the damaged file %s fails every change and stays', (text, refusal) => {
  writeFileSync(join(folder, 'connections.json'), text)
  expect(() => profiles.save(profile())).toThrow(refusal)
  // The path is part of the message, so that a user can find the damaged file.
  expect(() => profiles.remove(randomUUID())).toThrow(join(folder, 'connections.json'))
  expect(() => profiles.replaceAll([], {})).toThrow(refusal)
  expect(readFileSync(join(folder, 'connections.json'), 'utf8')).toBe(text)
})

test.each([
  [{ sshPort: 22.5 }, 'Connection port is invalid.'],
  [{ sshUsername: 7 }, 'Connection profile sshUsername is invalid.'],
  [{ sshUsername: 'a b' }, 'Connection username is invalid.'],
  [{ displayName: '   ' }, 'Connection display name is invalid.'],
  [{ hostnames: ['ada@host'] }, 'Connection hostnames are invalid.'],
  [{ hostKeyFingerprints: [] }, 'Connection host keys are invalid.'],
  [{ credentialKind: 'keychain-password' }, 'Connection credential id is invalid.'],
  [{ credentialId: randomUUID() }, 'Connection credential id is invalid.'],
  [{ updatedAtUnixMs: '-1' }, 'Connection timestamps are invalid.'],
])('a profile with %j is refused', (changes, refusal) => {
  expect(() => profiles.save(profile(changes))).toThrow(refusal)
})

test.each([
  [{ proxyJump: 'one,two' }, 'ProxyJump is invalid.'],
  [{ proxyJump: '-Fconfig' }, 'ProxyJump is invalid.'],
  [{ proxyJump: null }, 'Local connection override proxyJump is invalid.'],
  [{ identityReference: '~/.ssh/id' }, 'SSH identity path must be absolute.'],
  [{ knownHostsFile: '/a' }, 'Local connection override contains unsupported fields.'],
  [{ localPortPreferences: { 'localhost:80': 0 } }, 'Local port preference is invalid.'],
  [{ connectionId: randomUUID() }, 'Local connection override update changed its connection ID.'],
])('an override with %j is refused, and the changes around it land', (changes, refusal) => {
  const id = randomUUID()
  // The default applies only to the first change, when no override is stored yet. Later ones build
  // on what the file holds.
  const change = (fields: object) =>
    overrides.update(
      id,
      (current = defaultOverride(id)) => ({ ...current, ...fields }) as LocalConnectionOverride,
    )
  change({ proxyJump: 'ada@gate:2222' })
  // A refused change must throw before anything is written. The check at the end finds the change
  // before it and the one after it, and nothing of this one.
  expect(() => change(changes)).toThrow(refusal)
  change({ useSSHAgent: false })
  expect(overrides.get(id)).toEqual({
    ...defaultOverride(id),
    proxyJump: 'ada@gate:2222',
    useSSHAgent: false,
  })
})

test('a machine that gives the id of another one gets a name of its own, for good', () => {
  const [own, id] = [randomUUID(), randomUUID()]
  const key = (letter: string) => ({ hostKeyFingerprints: [`SHA256:${letter.repeat(43)}`] })
  const path = join(folder, 'machine-ids.json')
  // Makes a new store for each call, so whatever it still knows must have come from the file.
  const nameOf = (one: ConnectionProfile, serviceId: string, saved: ConnectionProfile[] = []) =>
    new MachineIdStore(path, () => own).idOf(one, serviceId, saved)
  const first = profile({ ...key('a'), serviceId: id, lastKnownServiceVersion: '1.0.0' })
  const impostor = profile(key('b'))

  // The first one was saved before names were kept.
  const name = nameOf(impostor, id, [first, impostor])
  // The saved first machine is entered before the impostor and takes the id itself. The impostor's
  // key b matches none, the id is taken, and so it gets a random name.
  expect([id, own]).not.toContain(name)
  expect(nameOf(first, id)).toBe(id)
  expect(nameOf({ ...impostor, serviceId: id }, id)).toBe(name)
  // This computer's own id counts as taken, although no machine in the file has it.
  expect(nameOf(impostor, own)).not.toBe(own)
  // A name that was given out is taken as well, even when a machine claims it as its service id.
  expect(nameOf(profile(key('c')), name)).not.toBe(name)
  for (const taken of [id, own, name]) {
    // In capitals the id matches no entry exactly, but it still counts as taken. Used as a name,
    // it would share a folder with the other one on disks that ignore case.
    expect(nameOf(profile(key('f')), taken.toUpperCase()).toLowerCase()).not.toBe(taken)
  }
  // Forgotten and added again, it is the same, as it is with a new key that its user has agreed to.
  expect(nameOf(profile(key('a')), id)).toBe(id)
  // Key d is new, but the profile already names this service and its connection is known, so the
  // key is added to the same machine.
  expect(nameOf({ ...first, ...key('d') }, id)).toBe(id)
  // Its profile has been led to a machine with another key, which is bound to it from then on.
  const next = nameOf({ ...first, ...key('e'), serviceId: '' }, id)
  // Without the service id in the profile, a known connection is not enough, and key e begins a
  // new machine.
  expect(next).not.toBe(id)
  // Two entries now know this connection. The key decides first, and e belongs to the newer one.
  expect(nameOf({ ...first, ...key('e') }, id)).toBe(next)
  // An account of the same machine has a service of its own, and hears the ids of the others.
  expect(nameOf(profile({ ...key('a'), sshUsername: 'guest' }), id)).not.toBe(id)
  // Whoever only announces itself on the network may show the public key of any machine.
  const unproven = profile({ ...key('a'), serviceId: id })
  // The unproven profile has no service version, so its claim to key a is passed over and its
  // connection is not added to the first machine. With key g it is therefore a stranger.
  nameOf(first, id, [first, unproven])
  expect(nameOf({ ...unproven, ...key('g') }, id)).not.toBe(id)

  // A file cut off in the middle counts as empty, so the first machine to come gets the plain id
  // again.
  writeFileSync(path, '{"version": 1, "mach')
  expect(nameOf(first, id)).toBe(id)
})
