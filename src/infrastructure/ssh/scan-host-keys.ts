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
  const keys = await findHostKeys({ host: requireEndpoint(host), port, proxyJump }, () => true)
  if (keys.length === 0) throw new Error('The SSH server returned no supported public host keys.')
  return rankFingerprints(keys)
}

/** Those of a server's keys that are wanted. No credential is offered to it. */
export async function findHostKeys(
  destination: SSHDestination,
  isWanted: (key: HostKey) => boolean,
): Promise<HostKey[]> {
  const { isDirect } = await resolveRoute(destination)
  if (isDirect) {
    const wanted = (await scanDirectly(destination)).filter(isWanted)
    // Each key takes a connection of its own, and ssh-keyscan passes over one that a busy server has dropped.
    return wanted.length > 0 ? wanted : (await scanDirectly(destination)).filter(isWanted)
  }

  // ssh-keyscan knows neither aliases nor jump hosts, and ssh learns one key at each attempt.
  let families = KEY_FAMILIES
  while (families.length > 0) {
    const isFirst = families === KEY_FAMILIES
    const { key, errors } = await fetchThroughSSH(destination, families.flat())
    if (!key && !isFirst && errors.includes('no matching host key type')) break
    if (!key) throw new Error(errors || SCAN_FAILED)
    if (isWanted(key)) return [key]
    families = families.slice(families.findIndex(types => types.includes(key.type)) + 1 || families.length)
  }
  return []
}

async function scanDirectly({ host, port }: SSHDestination): Promise<HostKey[]> {
  const child = startOpenSSH('ssh-keyscan', ['-T', '5', '-p', String(port), host])
  const { ending, output, errors } = await finishOpenSSH(child, LIMIT_MS)
  // ssh-keyscan says nothing only when nobody has answered it.
  if (ending === 1 && errors === '') throw new Error(`No SSH server answers at port ${port} of ${host}.`)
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
