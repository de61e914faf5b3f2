import { spawn } from 'node:child_process'
import { once } from 'node:events'

export interface PrivateNetwork {
  /** The words that stand before a program which is to run in it. */
  wrapper: [program: string, ...words: string[]]
  stop(): void
}

/** A network of nothing but loopback, on which multicast works. Undefined where the system allows none. */
export async function startPrivateNetwork(): Promise<PrivateNetwork | undefined> {
  if (process.platform !== 'linux') return undefined
  const isRoot = process.getuid?.() === 0
  const setUp = 'ip link set lo up && ip route add 224.0.0.0/4 dev lo && echo up && exec cat'
  const holder = spawn(
    '/usr/bin/unshare',
    [...(isRoot ? [] : ['--map-current-user', '--keep-caps']), '--net', 'sh', '-c', setUp],
    { env: { PATH: '/usr/bin:/usr/sbin:/bin:/sbin' }, stdio: ['pipe', 'pipe', 'ignore'] },
  )
  await Promise.race([once(holder.stdout, 'data'), once(holder, 'exit')])
  if (holder.exitCode !== null) return undefined
  const asUser = isRoot ? [] : ['-U', '--preserve-credentials']
  return {
    wrapper: ['/usr/bin/nsenter', '-t', String(holder.pid), ...asUser, '-n'],
    stop: () => holder.stdin.end(),
  }
}
