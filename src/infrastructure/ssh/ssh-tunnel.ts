import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { availableLoopbackPort, giveBackLoopbackPort } from './loopback-ports'
import { endOpenSSH, startLastingSSH } from './openssh-process'
import { buildSSHEnvironment, buildTunnelArgs, type SSHLease, TUNNEL_READY } from './ssh-options'

const READY_LIMIT_MS = 10_000
const LONGEST_OUTPUT = 10_000

/** An ssh that listens on a port of this computer's loopback address. */
export interface SSHTunnel {
  port: number
  /** The server did not allow a connection that was to be carried. Nothing but a connection can tell. */
  isForbidden: boolean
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
  { override, dispose }: SSHLease,
  forwarding: (port: number) => string[],
  wishedPort?: number,
): Promise<SSHTunnel> {
  const port = await availableLoopbackPort(wishedPort).catch(error => {
    dispose()
    throw error
  })
  const release = () => {
    giveBackLoopbackPort(port)
    dispose()
  }
  let child: ChildProcessWithoutNullStreams
  try {
    const words = buildTunnelArgs(profile, override, forwarding(port))
    child = startLastingSSH(words, buildSSHEnvironment(override))
  } catch (error) {
    release()
    throw error
  }
  const ended = new Promise(closed => child.once('close', closed)).then(release)
  const end = () => endOpenSSH(child)
  try {
    await waitForForward(child, port)
  } catch (error) {
    end()
    throw error
  }
  const tunnel = { port, isForbidden: false, end, ended }
  child.stdout.on('data', chunk => {
    tunnel.isForbidden ||= String(chunk).includes('administratively prohibited')
  })
  return tunnel
}

/**
 * Ends when ssh says that it listens. Trying the port would not tell who answers there, and each try would reach
 * the program at the other end.
 */
async function waitForForward(child: ChildProcessWithoutNullStreams, port: number): Promise<void> {
  const notReady = () => new Error('SSH port forward did not become ready.')
  let timer: NodeJS.Timeout
  let output = ''
  return new Promise<void>((resolve, reject) => {
    timer = setTimeout(() => reject(notReady()), READY_LIMIT_MS)
    child.stdout.on('data', chunk => {
      output = (output + chunk).slice(-LONGEST_OUTPUT)
      if (!output.includes(TUNNEL_READY)) return
      // Another program was quicker.
      if (new RegExp(`cannot listen to port: ${port}\\b`).test(output)) reject(notReady())
      else resolve()
    })
    child.once('error', reject)
    child.once('exit', status => {
      reject(new Error(`SSH port forward exited with status ${status ?? 'unknown'}. ${output}`.trim()))
    })
  }).finally(() => {
    clearTimeout(timer)
    child.stdout.removeAllListeners('data').resume()
  })
}
