import type { ChildProcess } from 'node:child_process'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { availableLoopbackPort, giveBackLoopbackPort } from './loopback-ports'
import { endOpenSSH, startLastingSSH } from './openssh-process'
import { buildSSHEnvironment, buildTunnelArgs, type SSHLease } from './ssh-options'

const READY_LIMIT_MS = 10_000

/** An ssh that listens on a port of this computer's loopback address. */
export interface SSHTunnel {
  port: number
  end(): void
  /** Also when ssh ends by itself, as it does when the connection is lost. */
  ended: Promise<void>
}

/**
 * Takes over the lease, which is disposed of when ssh has ended.
 * @param forwarding the option that makes ssh listen on a port
 */
export async function openSSHTunnel(
  profile: ConnectionProfile,
  lease: SSHLease,
  forwarding: (port: number) => string[],
  wishedPort?: number,
): Promise<SSHTunnel> {
  const { port, child } = await startTunnel(profile, lease, forwarding, wishedPort).catch(error => {
    lease.dispose()
    throw error
  })
  const ended = new Promise<void>(resolve => {
    child.once('close', () => {
      giveBackLoopbackPort(port)
      lease.dispose()
      resolve()
    })
  })
  const end = () => endOpenSSH(child)
  try {
    await waitForForward(child)
  } catch (error) {
    end()
    throw error
  }
  return { port, end, ended }
}

async function startTunnel(
  profile: ConnectionProfile,
  { override }: SSHLease,
  forwarding: (port: number) => string[],
  wishedPort?: number,
) {
  const port = await availableLoopbackPort(wishedPort)
  const words = buildTunnelArgs(profile, override, forwarding(port))
  return { port, child: startLastingSSH(words, buildSSHEnvironment(override)) }
}

/**
 * Ends when ssh says that it listens. Trying the port would not tell who answers there, and each try would reach
 * the program at the other end.
 */
async function waitForForward(child: ChildProcess): Promise<void> {
  let timer: NodeJS.Timeout
  child.stderr?.resume()
  return new Promise<void>((resolve, reject) => {
    timer = setTimeout(() => reject(new Error('SSH port forward did not become ready.')), READY_LIMIT_MS)
    child.stdout?.once('data', () => resolve())
    child.once('error', reject)
    child.once('exit', status => {
      reject(new Error(`SSH port forward exited with status ${status ?? 'unknown'}.`))
    })
  }).finally(() => clearTimeout(timer))
}
