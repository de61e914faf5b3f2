import { lookup } from 'node:dns/promises'
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { HostKeyFingerprint } from '../../domain/machines/connection-profile'
import { validateProxyJump } from '../../domain/machines/local-connection-override'
import { isWholeNumber } from '../../domain/whole-number'
import { temporaryFolder } from '../temporary-folder'
import { type HostKey, hostKeyAlgorithmsFor, parseHostKeys, rankFingerprints } from './host-key-lines'
import { finishOpenSSH, startOpenSSH } from './openssh-process'
import { CONNECTION_WORDS, knownHostsOptions, requireEndpoint, sshOptions } from './ssh-options'
import { destinationArgs, resolveRoute, type SSHDestination } from './ssh-route'

const LIMIT_MS = 30_000
/** As long as ssh itself waits: some servers first ask for the name of whoever connects. */
const FIRST_ANSWER_LIMIT_S = 10
/** For a server that is known to be quicker, so that a dead line is noticed soon. */
const ANSWER_LIMIT_S = 5
/** With "host key" in it, the page would stop trying. */
const SCAN_FAILED = 'SSH host-key verification failed.'

/** What ssh-keyscan calls the kinds of keys, the best first, and ssh their types. */
const KEY_TYPES = new Map([
  ['ed25519', ['ssh-ed25519']],
  ['ecdsa', ['ecdsa-sha2-nistp256', 'ecdsa-sha2-nistp384', 'ecdsa-sha2-nistp521']],
  ['rsa', ['ssh-rsa']],
])
const KINDS = [...KEY_TYPES.keys()]

/** The keys that a server offers, the best first. Of an alias or a host behind another, only the best one. */
export async function scanSSHHostKeys(
  host: string,
  port: number,
  proxyJump?: string,
): Promise<HostKeyFingerprint[]> {
  if (!isWholeNumber(port, 1, 65_535)) throw new Error('Invalid SSH endpoint.')
  validateProxyJump(proxyJump)
  const keys = await scan({ host: requireEndpoint(host), port, proxyJump }, () => true, KINDS)
  if (keys.length === 0) throw new Error('The SSH server returned no supported public host keys.')
  return rankFingerprints(keys)
}

/** By fingerprints. Servers lock out whoever connects often without a login, and each kind takes a connection. */
const seenKinds = new Map<string, string>()
/** By their addresses. */
const quickServers = new Set<string>()
const runningScans = new Map<string, Promise<HostKey[]>>()

/** The pinned ones among a server's present keys. Whoever asks while a scan runs gets the same one. */
export async function findPinnedKeys(
  destination: SSHDestination,
  fingerprints: readonly string[],
): Promise<HostKey[]> {
  const name = JSON.stringify([destination, fingerprints])
  const isPinned = ({ fingerprint }: HostKey) => fingerprints.includes(fingerprint)
  const likely = fingerprints.map(fingerprint => seenKinds.get(fingerprint) ?? 'ed25519')
  const scanning = runningScans.get(name) ?? scan(destination, isPinned, likely)
  runningScans.set(name, scanning)
  try {
    return await scanning
  } finally {
    runningScans.delete(name)
  }
}

/** The wanted ones among a server's keys, looked for first among the likely kinds. It gets no credential. */
async function scan(
  destination: SSHDestination,
  isWanted: (key: HostKey) => boolean,
  likely: readonly string[],
): Promise<HostKey[]> {
  const { isDirect } = await resolveRoute(destination)
  const keys = isDirect ? await lookDirectly(destination, isWanted, likely) : undefined
  return keys ?? lookThroughSSH(destination, isWanted, likely)
}

/** Undefined when only ssh itself may get through. */
async function lookDirectly(
  destination: SSHDestination,
  isWanted: (key: HostKey) => boolean,
  likely: readonly string[],
): Promise<HostKey[] | undefined> {
  // ssh-keyscan passes over a kind whose connection a busy server has dropped.
  for (const kinds of [likely, KINDS, KINDS]) {
    const keys = await scanDirectly(destination, kinds)
    if (!keys) return undefined
    const wanted = keys.filter(isWanted)
    if (wanted.length > 0) return wanted
  }
  return []
}

/** ssh-keyscan knows neither aliases nor jump hosts, and ssh learns one key at each attempt. */
async function lookThroughSSH(
  destination: SSHDestination,
  isWanted: (key: HostKey) => boolean,
  likely: readonly string[],
): Promise<HostKey[]> {
  const all = [...new Set([...likely, ...KINDS])].map(kind => KEY_TYPES.get(kind) ?? [])
  let families = all
  while (families.length > 0) {
    const isFirst = families === all
    const { key, errors } = await fetchThroughSSH(destination, families.flat())
    if (!key && !isFirst && errors.includes('no matching host key type')) break
    if (!key && isJumpHostUnknown(errors)) throw new Error(unknownJumpHostMessage(destination))
    if (!key) throw new Error(errors || SCAN_FAILED)
    if (isWanted(key)) return [key]
    families = families.slice(families.findIndex(types => types.includes(key.type)) + 1 || families.length)
  }
  return []
}

async function scanDirectly(
  { host, port }: SSHDestination,
  kinds: readonly string[],
): Promise<HostKey[] | undefined> {
  const address = `${host} ${port}`
  const limitS = quickServers.has(address) ? ANSWER_LIMIT_S : FIRST_ANSWER_LIMIT_S
  const words = ['-T', String(limitS), '-t', kinds.join(','), '-p', String(port), host]
  const startedAt = performance.now()
  const { ending, output, errors } = await finishOpenSSH(startOpenSSH('ssh-keyscan', words), LIMIT_MS)
  const tookMs = performance.now() - startedAt
  const hasWaited = tookMs > limitS * 1000
  // Whoever a busy server drops, or who asks for a kind that it lacks, learns it at once.
  if (ending === 1 && kinds !== KINDS && !hasWaited) return []
  // ssh-keyscan says nothing only when nobody has answered it, and tries only the first address of a name.
  if (ending === 1 && errors === '' && (await hasOneAddress(host))) {
    throw new Error(`No SSH server answers at port ${port} of ${host}.`)
  }
  // Nor does it know the ciphers with which the user's configuration reaches an old server.
  if (ending === 1) return undefined
  if (ending !== 0) throw new Error(errors || SCAN_FAILED)
  if (output.trim() === '') throw new Error('The SSH endpoint did not provide a host key.')
  if (tookMs < ANSWER_LIMIT_S * 1000) quickServers.add(address)
  return readKeys(output)
}

async function hasOneAddress(host: string): Promise<boolean> {
  const addresses = await lookup(host, { all: true }).catch(() => [])
  return addresses.length === 1
}

/** ssh writes the key down under the name by which it will look it up, and then fails to log in. */
async function fetchThroughSSH(
  destination: SSHDestination,
  types: string[],
): Promise<{ key: HostKey | undefined; errors: string }> {
  const folder = await mkdtemp(join(temporaryFolder(), 'quillfen-'))
  const file = join(folder, 'known-hosts')
  try {
    await writeFile(file, '')
    const words = [
      ...CONNECTION_WORDS,
      ...knownHostsOptions(file),
      ...sshOptions(
        'BatchMode=yes',
        'StrictHostKeyChecking=accept-new',
        'HashKnownHosts=no',
        `HostKeyAlgorithms=${hostKeyAlgorithmsFor(types).join(',')}`,
        'PreferredAuthentications=none',
        // An impostor may let anybody in, and must get nothing by that.
        'ClearAllForwardings=yes',
      ),
      ...destinationArgs(destination),
      'true',
    ]
    const { errors } = await finishOpenSSH(startOpenSSH('ssh', words), LIMIT_MS)
    return { key: readKeys(await readFile(file, 'utf8'))[0], errors }
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

/** Of the server itself any key is taken, so only the way there can fail by one. Of a changed one ssh warns at length. */
function isJumpHostUnknown(errors: string): boolean {
  return errors.includes('Host key verification failed') && !errors.includes('@@@')
}

function unknownJumpHostMessage({ proxyJump = 'in your SSH configuration' }: SSHDestination): string {
  return `The jump host ${proxyJump} is not known to this computer yet. Connect to it once in a terminal, then try again.`
}

function readKeys(text: string): HostKey[] {
  const keys = parseHostKeys(text)
  for (const { fingerprint, algorithm } of keys) seenKinds.set(fingerprint, algorithm.toLowerCase())
  return keys
}
