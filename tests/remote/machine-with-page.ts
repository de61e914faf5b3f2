import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { startPrivateNetwork } from './private-network'
import { type SSHHost, startSSHHost } from './ssh-host'

export interface MachineWithPage {
  host: SSHHost
  stop(): Promise<void>
}

/**
 * A machine with a localhost of its own, where a web server answers with this text. Undefined where the system
 * allows no such network.
 */
export async function startMachineWithPage(
  text: string,
  port: number,
  settings: string[] = [],
): Promise<MachineWithPage | undefined> {
  const network = await startPrivateNetwork()
  if (!network) return undefined
  const [program, ...words] = network.wrapper
  const script = `require('http').createServer((_, answer) => answer.end(${JSON.stringify(text)}))
    .listen(${port}, '127.0.0.1', () => console.log('up'))`
  const server = spawn(program, [...words, process.execPath, '-e', script], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  await once(server.stdout, 'data')
  const host = await startSSHHost({ wrapper: network.wrapper, settings })
  return {
    host,
    async stop() {
      server.kill()
      await host.stop()
      network.stop()
    },
  }
}
