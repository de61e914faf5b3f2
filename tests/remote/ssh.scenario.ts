import { execFile } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { type AddressInfo, createServer } from 'node:net'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { ConnectionProfile, CredentialKind } from '../../src/domain/machines/connection-profile'
import type { LocalConnectionOverride } from '../../src/domain/machines/local-connection-override'
import { ClientIdentityStore } from '../../src/infrastructure/client-identity'
import { runSSH } from '../../src/infrastructure/remote-service/run-ssh'
import { childProcessDuplex, startSSH } from '../../src/infrastructure/ssh/open-ssh-transport'
import { PinnedSSH } from '../../src/infrastructure/ssh/pinned-ssh'
import { startPrivateAgent } from '../../src/infrastructure/ssh/private-agent'
import { scanSSHHostKeys } from '../../src/infrastructure/ssh/scan-host-keys'
import { RemoteMachines } from '../../src/main/machines/remote-machines'
import type { SharedConnection } from '../../src/main/machines/shared-connections'
import { processesWith } from '../driver/processes'
import { sshClientAccount } from './pretend-account'
import { fingerprintOf, type HostOptions, makeKey, type SSHHost, startSSHHost } from './ssh-host'
import { savedMachinesIn } from './with-servers'

const secrets = new Map<string, string>()
let home: string
let dataFolder: string
let sshFolder: string
let ssh: PinnedSSH

beforeEach(() => {
  home = mkdtempSync('/tmp/q-')
  dataFolder = join(home, 'my 100% "data"')
  const account = sshClientAccount(home)
  sshFolder = account.sshFolder
  const environment = { ...account.environment, SSH_AUTH_SOCK: '', QUILLFEN_TEST_RUN: home }
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value)
  ssh = new PinnedSSH(dataFolder, { read: async id => secrets.get(id) ?? null })
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

async function startHost(options?: HostOptions): Promise<SSHHost> {
  const host = await startSSHHost(options)
  onTestFinished(() => host.stop())
  return host
}

function withSecret(host: SSHHost, credentialKind: CredentialKind, secret: string): ConnectionProfile {
  const credentialId = randomUUID()
  secrets.set(credentialId, secret)
  return host.profile({ credentialKind, credentialId })
}

async function logIn(profile: ConnectionProfile, choices: Partial<LocalConnectionOverride> = {}) {
  const stored = {
    connectionId: profile.connectionId,
    useSSHAgent: true,
    localPortPreferences: {},
    ...choices,
  }
  const { override, dispose } = await ssh.prepare(profile, stored)
  try {
    return await runSSH(profile, override, 'case a in a) echo in $SSH_AUTH_SOCK $LC_TIME ;; esac')
  } finally {
    dispose()
  }
}

/** The arguments and environments of what the client runs for an open connection. */
async function shownWhileLoggedIn(profile: ConnectionProfile): Promise<string> {
  const { override, dispose } = await ssh.prepare(profile)
  const stream = childProcessDuplex(startSSH(profile, override, 'echo; read _'))
  await once(stream, 'data')
  const shown = clientProcesses().map(({ pid, command }) => command + readFileSync(`/proc/${pid}/environ`))
  stream.destroy()
  dispose()
  await expect.poll(clientProcesses).toEqual([])
  return shown.join('\n')
}

const clientProcesses = () => processesWith(`QUILLFEN_TEST_RUN=${home}`)
const leftIn = (name: string) =>
  existsSync(join(dataFolder, name)) ? readdirSync(join(dataFolder, name)) : []

test('a stored password, a stored key and the own agent log in, and no process shows a secret', async () => {
  const host = await startHost()
  const key = readFileSync(host.keyFile, 'utf8').trim()
  const byPassword = withSecret(host, 'keychain-password', host.password)
  const seen =
    (await shownWhileLoggedIn(byPassword)) + (await shownWhileLoggedIn(withSecret(host, 'keychain-key', key)))
  expect(seen).toMatch(/QUILFEN_CREDENTIAL_WORD=\w+/)
  expect(seen).not.toContain(byPassword.credentialId)
  expect(seen).toMatch(/IdentityAgent=.*agent.sock/)
  expect(seen).not.toContain(host.password)
  expect(seen).not.toContain(key.split('\n')[3])

  const ownAgent = await startPrivateAgent(home, key)
  vi.stubEnv('SSH_AUTH_SOCK', ownAgent.socket)
  const byAgent = host.profile({ credentialKind: 'system-agent' })
  expect(await logIn(byAgent)).toBe('in\n')
  await expect(logIn(byAgent, { useSSHAgent: false })).rejects.toThrow('Permission denied')
  ownAgent.dispose()

  makeKey(join(home, 'locked'), 'ed25519', 'passphrase')
  for (const refused of ['no key', readFileSync(join(home, 'locked'), 'utf8')]) {
    await expect(logIn(withSecret(host, 'keychain-key', refused))).rejects.toThrow(/key/)
  }
  await expect(logIn({ ...byPassword, credentialId: randomUUID() })).rejects.toThrow('still syncing')

  const strict = await startHost({ settings: ['AuthenticationMethods publickey,password'] })
  const byBoth = withSecret(strict, 'keychain-password', strict.password)
  expect(await logIn(byBoth, { identityReference: strict.keyFile })).toBe('in\n')

  // Homebrew removes the Node.js that runs as soon as it has a newer one.
  const { execPath } = process
  onTestFinished(() => {
    process.execPath = execPath
  })
  process.execPath = '/nowhere/node'
  // With a long home folder, the socket lies among the temporary files, of which macOS removes the older ones.
  rmSync(join(dataFolder, 'run/credential-broker.sock'))
  expect(await logIn(byPassword)).toBe('in\n')
  await expect.poll(clientProcesses).toEqual([])
  expect([...leftIn('ssh-agents'), ...leftIn('ssh-trust')]).toEqual([])
})

test('a chosen key logs in beside the many of an agent, which signs for a locked one that it holds', async () => {
  const host = await startHost()
  const key = readFileSync(host.keyFile, 'utf8')
  const others = Array.from({ length: 6 }, (_, index) => join(home, `other-${index}`))
  for (const file of others) makeKey(file)
  const agent = await startPrivateAgent(home, readFileSync(others[0]!, 'utf8'))
  onTestFinished(agent.dispose)
  vi.stubEnv('SSH_AUTH_SOCK', agent.socket)
  const run = promisify(execFile)
  await run('/usr/bin/ssh-add', others)
  const choices = { identityReference: host.keyFile }
  expect(await logIn(host.profile(), choices)).toBe('in\n')
  const byStoredKey = withSecret(host, 'keychain-key', key)
  expect(await logIn(byStoredKey, { identityReference: others[0] })).toBe('in\n')

  const locked = join(home, 'locked')
  writeFileSync(locked, key, { mode: 0o600 })
  await run('/usr/bin/ssh-keygen', ['-p', '-P', '', '-N', 'passphrase', '-f', locked])
  await expect(logIn(host.profile(), { identityReference: locked })).rejects.toThrow(
    `Permission denied (publickey,password,keyboard-interactive).\nThe SSH key is locked. This unlocks it: ssh-add '${locked}'`,
  )
  writeFileSync(join(sshFolder, 'config'), `IdentityFile ${locked}`)
  await expect(logIn(host.profile(), { useSSHAgent: false })).rejects.toThrow(
    `This unlocks it: ssh-add '${locked}'`,
  )
  rmSync(join(sshFolder, 'config'))
  await run('/usr/bin/ssh-add', [host.keyFile])
  expect(await logIn(host.profile(), { identityReference: locked })).toBe('in\n')
})

test('a host behind another is pinned and reached, and the jump host never gets its password', async () => {
  const [target, jump] = await Promise.all([startHost(), startHost()])
  const proxyJump = `${jump.user}@127.0.0.1:${jump.port}`
  await expect(scanSSHHostKeys('intranet.test', target.port, proxyJump)).rejects.toThrow(
    `The jump host ${proxyJump} is not known to this computer yet.`,
  )
  writeFileSync(join(sshFolder, 'known_hosts'), jump.knownHostsLine)
  writeFileSync(join(sshFolder, 'config'), `IdentityFile ${jump.keyFile}`)
  expect(await scanSSHHostKeys('intranet.test', target.port, proxyJump)).toEqual([
    { fingerprint: target.fingerprint, algorithm: 'ED25519' },
  ])
  const profile = withSecret(target, 'keychain-password', target.password)
  expect(await logIn(profile, { proxyJump, preferredHostname: 'intranet.test' })).toBe('in\n')

  // Both hosts now ask in the same words, and the stored password is the one that would open the jump host.
  const stored = { ...target.override(profile), proxyJump }
  const { override, dispose } = await ssh.prepare(profile, stored)
  onTestFinished(dispose)
  secrets.set(profile.credentialId, jump.password)
  rmSync(join(sshFolder, 'config'))
  await expect(runSSH(profile, override, 'true')).rejects.toThrow('Permission denied')
  expect(jump.log()).toContain('Failed password')
  expect(jump.log()).not.toContain('Accepted password')

  jump.changeHostKey()
  await expect(scanSSHHostKeys('intranet.test', target.port, proxyJump)).rejects.toThrow(
    'IDENTIFICATION HAS CHANGED',
  )
})

test('only a pinned key is trusted, whichever of its keys a host or its alias prefers', async () => {
  const [rsa, ecdsa] = [join(home, 'rsa'), join(home, 'ecdsa')]
  makeKey(rsa, 'rsa')
  makeKey(ecdsa, 'ecdsa')
  const host = await startHost({ settings: [`HostKey ${rsa}`, `HostKey ${ecdsa}`] })
  expect(await scanSSHHostKeys('127.0.0.1', host.port)).toEqual([
    { fingerprint: host.fingerprint, algorithm: 'ED25519' },
    { fingerprint: fingerprintOf(ecdsa), algorithm: 'ECDSA' },
    { fingerprint: fingerprintOf(rsa), algorithm: 'RSA' },
  ])

  const profile = host.profile()
  const ways = [{}, { sshConfigAlias: 'work' }].map(way => ({ ...way, identityReference: host.keyFile }))
  writeFileSync(join(sshFolder, 'config'), 'Host work\nHostName 127.0.0.1')
  // A scan that brings only the other keys is no sign of a changed one.
  host.dropped = [0, 3]
  expect(await logIn(profile, ways[0])).toBe('in\n')

  host.changeHostKey()
  const earlier = host.log().length
  await expect(logIn(profile, ways[0])).rejects.toThrow('SSH host-key fingerprint mismatch.')
  expect(host.log().slice(earlier)).not.toContain(host.user)
  await expect(logIn(profile, ways[1])).rejects.toThrow('SSH host-key fingerprint mismatch.')
  expect(host.log().slice(earlier)).not.toContain('Accepted')
  for (const way of ways) {
    const pinned = { ...profile, hostKeyFingerprints: [fingerprintOf(rsa)] }
    expect(await logIn(pinned, way)).toBe('in\n')
    // Servers lock out whoever connects often without a login.
    const { connections } = host
    expect(await logIn(pinned, way)).toBe('in\n')
    expect(host.connections - connections).toBe(2)
  }

  await expect(scanSSHHostKeys('-fname', 22)).rejects.toThrow('Invalid SSH endpoint.')
  await expect(logIn({ ...profile, hostnames: ['-fname'] })).rejects.toThrow('Invalid SSH endpoint.')
})

test('a server is found at the second address of its name, and by the ciphers that the user has configured', async () => {
  const host = await startHost({ settings: ['Ciphers aes128-cbc'] })
  writeFileSync(join(sshFolder, 'config'), 'Ciphers +aes128-cbc')
  // Only ssh finds the name there. With so long a part it is never looked for on the network.
  const twofold = `${'a'.repeat(64)}.test`
  writeFileSync(join(home, 'hosts'), `::1 ${twofold}\n127.0.0.1 ${twofold}\n`)
  vi.stubEnv('NSS_WRAPPER_HOSTS', join(home, 'hosts'))
  for (const name of ['127.0.0.1', twofold]) {
    expect(await scanSSHHostKeys(name, host.port)).toEqual([
      { fingerprint: host.fingerprint, algorithm: 'ED25519' },
    ])
    const profile = host.profile({ hostnames: [name] })
    expect(await logIn(profile, { identityReference: host.keyFile })).toBe('in\n')
  }
})

test('a connection that the user keeps open to another host is not taken for the pinned one', async () => {
  const [host, other] = await Promise.all([startHost(), startHost()])
  const lines = ['ControlMaster auto', `ControlPath ${join(home, 'open')}`, 'ControlPersist yes']
  writeFileSync(join(sshFolder, 'config'), lines.join('\n'))
  writeFileSync(join(sshFolder, 'known_hosts'), other.knownHostsLine)
  const login = ['-l', other.user, '-p', String(other.port), '-i', other.keyFile, '127.0.0.1']
  const asUser = (...words: string[]) => promisify(execFile)('/usr/bin/ssh', ['-q', ...words, ...login])
  await asUser('-fN')
  const users = clientProcesses()
  expect(users).toHaveLength(1)

  const profile = host.profile()
  expect(await logIn(profile, host.override(profile))).toBe('in\n')
  expect(host.log()).toContain('Accepted publickey')
  await asUser('-O', 'exit')
  // Nor does ours stay open for others, beyond the application's end.
  expect(await logIn(profile, host.override(profile))).toBe('in\n')
  await expect.poll(clientProcesses).toEqual([])
})

test('stored secrets log in and are lent to nobody, and only the command is heard, whatever is configured for logins by hand', async () => {
  const taken = createServer().listen(0, '127.0.0.1')
  onTestFinished(() => void taken.close())
  await once(taken, 'listening')
  const lines = [
    'ForwardAgent yes',
    'SendEnv LC_*',
    'IdentitiesOnly yes',
    'PasswordAuthentication no',
    'PubkeyAuthentication no',
    'PreferredAuthentications gssapi-with-mic',
    'VisualHostKey yes',
    'NoHostAuthenticationForLocalhost yes',
    'KnownHostsCommand /bin/echo %H %t %K',
    'RemoteCommand tmux attach',
    'IgnoreUnknown OfAnotherSystem',
    'OfAnotherSystem yes',
    'SessionType none',
    'StdinNull yes',
    'ForkAfterAuthentication yes',
    'PermitLocalCommand yes',
    'LocalCommand echo title',
    `LocalForward ${(taken.address() as AddressInfo).port} localhost:1`,
    'ExitOnForwardFailure yes',
    'Host work',
    'HostName 127.0.0.1',
  ]
  writeFileSync(join(sshFolder, 'config'), lines.join('\n'))
  vi.stubEnv('LC_TIME', 'de_DE.UTF-8')
  const settings = ['AcceptEnv LC_*']
  const [bash, fish] = await Promise.all([
    startHost({ settings }),
    startHost({ settings, shell: '/usr/bin/fish' }),
  ])
  writeFileSync(join(bash.home, '.bashrc'), 'echo Welcome; sleep 100 &')
  const byKey = withSecret(bash, 'keychain-key', readFileSync(bash.keyFile, 'utf8'))
  expect(await logIn(byKey)).toBe('in\n')
  const byPassword = withSecret(fish, 'keychain-password', fish.password)
  expect(await logIn(byPassword, { sshConfigAlias: 'work' })).toBe('in\n')

  writeFileSync(join(bash.home, '.bashrc'), 'exec echo No commands here')
  await expect(logIn(byKey)).rejects.toThrow(
    'The login shell of this account runs no commands. No commands here',
  )
  secrets.set(byPassword.credentialId, 'another')
  await expect(logIn(byPassword)).rejects.toThrow(/^tester@127.0.0.1: Permission denied/)
})

test('a bridge fails with the beginning of what ssh has said, but not with the banner of a good login', async () => {
  const host = await startHost({ settings: [`Banner ${join(home, 'banner')}`] })
  const profile = host.profile()
  const { override, dispose } = await ssh.prepare(profile, host.override(profile))
  onTestFinished(dispose)
  const failureOf = async (command: string) => {
    const stream = childProcessDuplex(startSSH(profile, override, command))
    stream.once('data', () => stream.write('\n'))
    const [error] = await once(stream, 'error')
    return error.message
  }
  expect(await failureOf('head -c 102400 /dev/zero | tr "\\0" x >&2')).toBe('x'.repeat(65_536))
  writeFileSync(join(home, 'banner'), 'Every authentication is logged.')
  expect(await failureOf('echo; read _')).toBe('OpenSSH exited with 0.')
})

test('a transfer has a bridge of its own, a newer service is never replaced, and an edit ends an attempt', async () => {
  const host = await startHost()
  host.installService()
  const saved = savedMachinesIn(home)
  const profile = host.profile()
  saved.profiles.save(profile)
  // The profile's host has been edited since this address worked.
  saved.overrides.save({ ...host.override(profile), lastSuccessfulEndpoint: '127.0.0.2' })
  const identities = new ClientIdentityStore(join(home, 'identity.json'))
  const machines = new RemoteMachines(saved, identities, { packaged: true, resources: home })

  const connection = (await machines.reach(profile.connectionId, false)) as SharedConnection
  expect(saved.overrides.get(profile.connectionId)?.lastSuccessfulEndpoint).toBe('127.0.0.1')
  const transfer = await connection.openFileTransfer!()
  await transfer.client.statPath(host.home)
  expect(clientProcesses()).toHaveLength(2)
  transfer.close()
  await expect.poll(clientProcesses).toHaveLength(1)
  await connection.client.getSnapshot()
  connection.client.close()
  connection.closeTransport!()

  const service = join(host.home, '.local/bin/quilfen-service')
  const probe = {
    productVersion: '99.0.0',
    os: 'linux',
    architecture: 'x86_64',
    protocolMajor: 2,
    protocolMinor: 0,
  }
  rmSync(service)
  writeFileSync(service, `#!/bin/sh\necho '${JSON.stringify(probe)}'`, { mode: 0o755 })
  expect(await machines.reach(profile.connectionId, true)).toMatchObject({ serverVersion: '99.0.0' })

  // An attempt that began with a wrong key must not block the one that the user has pinned meanwhile.
  saved.profiles.save({ ...profile, hostKeyFingerprints: [fingerprintOf(host.keyFile)] })
  const outdated = machines.reach(profile.connectionId, false)
  saved.profiles.save(profile)
  await expect(outdated).rejects.toThrow('The settings of the server have changed.')
})
