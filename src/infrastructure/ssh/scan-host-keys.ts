import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { HostKeyFingerprint } from '../../domain/machines/connection-profile'
import { validateProxyJump } from '../../domain/machines/local-connection-override'
import { isWholeNumber } from '../../domain/whole-number'
import { type HostKey, hostKeyAlgorithmsFor, parseHostKeys, rankFingerprints } from './host-key-lines'
import { finishOpenSSH, startOpenSSH } from './openssh-process'
import { knownHostsOptions, requireEndpoint, sshOptions } from './ssh-options'
import { destinationArgs, resolveRoute, type SSHDestination } from './ssh-route'

const LIMIT_MS = 30_000
/** With "host key" in it, the page would stop trying. */
const SCAN_FAILED = 'SSH host-key verification failed.'

const KEY_FAMILIES = [
  ['ssh-ed25519'],
  ['ecdsa-sha2-nistp256', 'ecdsa-sha2-nistp384', 'ecdsa-sha2-nistp521'],
  ['ssh-rsa'],
]

/** The keys that a server offers, the best first. Of an alias or a host behind another, only the best one. */
export async function scanSSHHostKeys(
  host: string,
  port: number,
  proxyJump?: string,
): Promise<HostKeyFingerprint[]> {
  if (!isWholeNumber(port, 1, 65_535)) throw new Error('Invalid SSH endpoint.')
  validateProxyJump(proxyJump)
  const keys = await scan({ host: requireEndpoint(host), port, proxyJump }, () => true, [])
  if (keys.length === 0) throw new Error('The SSH server returned no supported public host keys.')
  return rankFingerprints(keys)
}

/** By their fingerprints. Servers lock out whoever connects often without a login, and each kind takes a connection. */
const seenKeys = new Map<string, HostKey>()
const runningScans = new Map<string, Promise<HostKey[]>>()

/** Those of a server's present keys that are pinned. Whoever asks while a scan runs gets the same one. */
export async function findPinnedKeys(
  destination: SSHDestination,
  fingerprints: readonly string[],
): Promise<HostKey[]> {
  const name = JSON.stringify([destination, fingerprints])
  const isPinned = ({ fingerprint }: HostKey) => fingerprints.includes(fingerprint)
  const seen = fingerprints.flatMap(fingerprint => seenKeys.get(fingerprint) ?? [])
  const scanning = runningScans.get(name) ?? scan(destination, isPinned, seen)
  runningScans.set(name, scanning)
  try {
    const keys = await scanning
    for (const key of keys) seenKeys.set(key.fingerprint, key)
    return keys
  } finally {
    runningScans.delete(name)
  }
}

/** Those of a server's keys that are wanted, looked for first among the kinds of the likely ones. It gets no credential. */
async function scan(
  destination: SSHDestination,
  isWanted: (key: HostKey) => boolean,
  likely: readonly HostKey[],
): Promise<HostKey[]> {
  const { isDirect } = await resolveRoute(destination)
  if (isDirect) {
    // ssh-keyscan passes over a kind whose connection a busy server has dropped.
    for (const kinds of likely.length > 0 ? [likely, [], []] : [[], []]) {
      const wanted = (await scanDirectly(destination, kinds)).filter(isWanted)
      if (wanted.length > 0) return wanted
    }
    return []
  }

  // ssh-keyscan knows neither aliases nor jump hosts, and ssh learns one key at each attempt.
  const isLikely = (types: string[]) => likely.some(({ type }) => types.includes(type))
  const all = [...KEY_FAMILIES.filter(isLikely), ...KEY_FAMILIES.filter(types => !isLikely(types))]
  let families = all
  while (families.length > 0) {
    const isFirst = families === all
    const { key, errors } = await fetchThroughSSH(destination, families.flat())
    if (!key && !isFirst && errors.includes('no matching host key type')) break
    if (!key) throw new Error(errors || SCAN_FAILED)
    if (isWanted(key)) return [key]
    families = families.slice(families.findIndex(types => types.includes(key.type)) + 1 || families.length)
  }
  return []
}

/** @param kinds of which one each is asked for; none for all kinds */
async function scanDirectly({ host, port }: SSHDestination, kinds: readonly HostKey[]): Promise<HostKey[]> {
  const names = kinds.map(({ algorithm }) => algorithm.toLowerCase())
  const words = names.length > 0 ? ['-t', names.join(',')] : []
  const child = startOpenSSH('ssh-keyscan', ['-T', '5', ...words, '-p', String(port), host])
  const { ending, output, errors } = await finishOpenSSH(child, LIMIT_MS)
  // ssh-keyscan says nothing only when nobody has answered it.
  if (ending === 1 && errors === '') throw new Error(`No SSH server answers at port ${port} of ${host}.`)
  if (ending === 1 && names.length > 0) return []
  // It says the same for each kind of key.
  if (ending !== 0) throw new Error([...new Set(errors.split('\n'))].join('\n') || SCAN_FAILED)
  if (output.trim() === '') throw new Error('The SSH endpoint did not provide a host key.')
  return parseHostKeys(output)
}

/** ssh writes the key down under the name by which it will look it up, and then fails to log in. */
async function fetchThroughSSH(
  destination: SSHDestination,
  types: string[],
): Promise<{ key: HostKey | undefined; errors: string }> {
  const folder = await mkdtemp(join(tmpdir(), 'quillfen-'))
  const file = join(folder, 'known-hosts')
  try {
    await writeFile(file, '')
    const words = [
      '-T',
      ...knownHostsOptions(file),
      ...sshOptions(
        'BatchMode=yes',
        'StrictHostKeyChecking=accept-new',
        'HashKnownHosts=no',
        'ConnectTimeout=10',
        `HostKeyAlgorithms=${hostKeyAlgorithmsFor(types).join(',')}`,
        'PreferredAuthentications=none',
        // A connection that the user has open would answer without showing a key.
        'ControlPath=none',
        // An impostor may let anybody in, and must get nothing by that.
        'ForwardAgent=no',
        'ForwardX11=no',
        'ClearAllForwardings=yes',
      ),
      ...destinationArgs(destination),
      'true',
    ]
    const { errors } = await finishOpenSSH(startOpenSSH('ssh', words), LIMIT_MS)
    return { key: parseHostKeys(await readFile(file, 'utf8'))[0], errors }
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
