/*
 * Runs the server request handlers against real stores on disk, with a helper script in place of
 * the cloud account. Each call of computer() makes a separate device with its own data, while the
 * computers of one test share a cloud folder, which is how records pass between them. The tests
 * cover dropped connections, syncing of servers and passwords, and refusal of bad input.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { serverChannels } from '../../domain/channels/server-channels'
import { defaultOverride } from '../../domain/machines/local-connection-override'
import { sampleProfile } from '../../domain/machines/testing/sample-profile'
import { CloudProfileBridge } from '../../infrastructure/cloud/cloud-profile-bridge'
import { connect } from '../../infrastructure/testing/scripted-service'
import { writeScript } from '../../infrastructure/testing/write-script'
import { SavedMachines } from './saved-machines'
import { serverRequests } from './server-requests'
import { remoteConnectionKey, SharedConnections } from './shared-connections'
import { SSHTunnels } from './ssh-tunnels'

const HELPER = join(import.meta.dirname, '../../infrastructure/cloud/testing/folder-helper.mjs')
/**
 * Sealing only converts text to bytes and back, so the credential store works without the system's
 * keychain.
 */
const plainText = {
  ready: async () => true,
  seal: async (text: string) => Buffer.from(text),
  unseal: async (sealed: Uint8Array) => Buffer.from(sealed).toString(),
}

let cloud: string
// A fresh folder for each test, made before computer() writes its path into the helper script.
beforeEach(() => {
  cloud = mkdtempSync(join(tmpdir(), 'cloud-'))
})
afterEach(() => rmSync(cloud, { recursive: true }))

/** A computer with a data folder of its own, and a helper unless it has no account. */
function computer(account: string | null = 'available') {
  // With env -i the helper sees only these variables. The random device id keeps two computers
  // apart in the shared folder.
  const variables = `CLOUD_FOLDER='${cloud}' CLOUD_DEVICE=${randomUUID()} CLOUD_ACCOUNT=${account}`
  const helper = writeScript(`exec env -i ${variables} '${process.execPath}' '${HELPER}' "$@"`)
  // The script's folder is also the data folder, so a test can look there for connections.json.
  const folder = dirname(helper)
  const saved = new SavedMachines(folder, plainText, async () =>
    account ? new CloudProfileBridge(helper) : undefined,
  )
  const connections = new SharedConnections()
  const handlers = serverRequests(connections, saved, new SSHTunnels(saved, connections))
  // Being async, this turns an error that a handler throws at once into a rejection, which the
  // tests expect. The asker is undefined, so only handlers that do without one can be tested this
  // way.
  const ask = async (member: keyof typeof serverChannels, ...words: unknown[]) =>
    handlers[member](undefined as never, ...words)
  return { ask, saved, folder, connections }
}

// Each row gives the edits to the profile, the changes to the override, and whether the connection
// survives them.
test.each([
  ['name', { displayName: 'Other' }, {}, true],
  ['kind of login', { credentialKind: 'keychain-key', credentialId: randomUUID() }, {}, false],
  ['pinned key', { hostKeyFingerprints: [`SHA256:${'z'.repeat(43)}`] }, {}, false],
  ['jump host', {}, { proxyJump: undefined }, false],
])('after a change of its %s, a server stays connected or not', async (_what, edits, choices, stays) => {
  const { ask, saved, connections } = computer(null)
  const profile = sampleProfile(randomUUID())
  // Every row starts with a jump host, so that the last one has something to remove.
  const override = { ...defaultOverride(profile.connectionId), proxyJump: 'gate' }
  saved.profiles.save(profile)
  saved.overrides.save(override)
  const key = remoteConnectionKey(profile.connectionId)
  // Registered directly under the profile's key, so no ssh is started.
  connections.set({ key, ...(await connect()) })

  // Both records are saved in every row, changed or not. The row with the new name thus also shows
  // that saving alone does not end a connection.
  await ask('saveLocalConnectionOverride', { ...override, ...choices })
  await ask('saveConnectionProfile', { ...profile, ...edits })
  expect(connections.get(key) !== undefined).toBe(stays)
})

test('servers and removals travel to another computer, which loses nothing that it saves meanwhile', async () => {
  const [desk, laptop] = [computer(), computer()]
  const [own, shared, forgotten] = ['attic', 'Build', 'Old'].map(displayName =>
    sampleProfile(randomUUID(), { displayName }),
  )
  await laptop.ask('saveConnectionProfile', forgotten)
  await desk.ask('saveConnectionProfile', shared)
  // The desk never held this server, yet its removal has to reach the laptop, which did save it.
  await desk.ask('removeConnectionProfile', forgotten!.connectionId)
  await desk.ask('syncConnectionProfiles')

  // Not awaited, so that the next save happens while the sync is still under way.
  const syncing = laptop.ask('syncConnectionProfiles')
  await laptop.ask('saveConnectionProfile', own)
  // 'attic' comes before 'Build', although plain character codes would put the capital letter
  // first.
  expect(await syncing).toEqual([own, shared])
})

test('a shared password replaces the one of this computer, reaches another, and goes with its server', async () => {
  const [desk, laptop] = [computer(), computer()]
  const credentialId = randomUUID()
  const kind = 'keychain-password'
  const profile = sampleProfile(randomUUID(), { credentialKind: kind, credentialId })
  await desk.ask('saveConnectionProfile', profile)
  // The text 'true' is not consent to share, so the password stays on this computer and the cloud
  // folder remains empty.
  await desk.ask('saveCredential', { credentialId, kind, secret: 'old', synchronize: 'true' })
  expect(readdirSync(cloud)).toEqual([])
  await desk.ask('saveCredential', { credentialId, kind, secret: 'new', synchronize: true })
  for (const { saved } of [desk, laptop]) {
    // This read has to come first. The laptop was never given the password, so only fetching the
    // shared one can put it into the local store that the next line checks.
    expect(await saved.syncedCredentials.read(credentialId)).toBe('new')
    expect(await saved.credentials.read(credentialId)).toBe('new')
  }

  await desk.ask('removeConnectionProfile', profile.connectionId)
  expect(await desk.saved.syncedCredentials.read(credentialId)).toBeNull()
})

// One row has a profile with port 0, the other a removal whose time is not a date.
test.each([
  [[sampleProfile(randomUUID(), { sshPort: 0 })], {}, 'Connection port is invalid.'],
  [[], { [randomUUID()]: 'yesterday' }, 'Connection profile tombstone is invalid.'],
])(
  'a bad record in the cloud stops the sync before anything is written',
  async (profiles, tombstones, message) => {
    const { ask, folder } = computer()
    writeFileSync(join(cloud, 'other.json'), JSON.stringify({ profiles, tombstones }))
    await expect(ask('syncConnectionProfiles')).rejects.toThrow(message)
    // No connections.json means nothing was saved locally, and the lone other.json means nothing
    // was uploaded.
    expect([existsSync(join(folder, 'connections.json')), readdirSync(cloud)]).toEqual([
      false,
      ['other.json'],
    ])
  },
)

test('without an account or a helper there is no sync', async () => {
  // The first has a helper that reports no account, the second has no helper. That is why the
  // first still counts as available, though its sync fails too.
  const [signedOut, plain] = [computer('no-account'), computer(null)]
  expect(await signedOut.ask('getAppleSyncStatus')).toEqual({ available: true, accountStatus: 'no-account' })
  await expect(signedOut.ask('syncConnectionProfiles')).rejects.toThrow('(current status: no-account).')
  expect(await plain.ask('getAppleSyncStatus')).toEqual({
    available: false,
    accountStatus: 'helper-unavailable',
  })
  await expect(plain.ask('syncConnectionProfiles')).rejects.toThrow('sync helper is not installed.')
})

const credential = { credentialId: randomUUID(), kind: 'keychain-key', secret: 'key' }
// The euro sign takes three bytes in UTF-8, so 21,846 of them make 65,538 bytes, two more than
// 65,536, and a count of characters would not show that. The jump host with a leading dash could
// be read by ssh as an option.
test.each([
  ['saveCredential', [{ ...credential, kind: 'device-key' }], 'Credential kind is invalid.'],
  ['saveCredential', [{ ...credential, secret: '€'.repeat(21_846) }], 'Credential secret is invalid.'],
  ['saveCredential', [{ ...credential, synchronize: true }], 'is required for a synchronizable credential.'],
  ['scanSSHHostKeys', [7, 22], 'Invalid SSH host.'],
  ['scanSSHHostKeys', ['localhost', '22'], 'Invalid TCP port.'],
  ['scanSSHHostKeys', ['localhost', 22, '-oProxyCommand'], 'ProxyJump is invalid.'],
] as const)('%s refuses bad words', async (member, words, message) => {
  await expect(computer(null).ask(member, ...words)).rejects.toThrow(message)
})
