import { execFile } from 'node:child_process'
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { type DrivenApp, startApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { type SSHHost, startSSHHost } from '../remote/ssh-host'
import { showServer, withServers } from '../remote/with-servers'
import { median, medianOf, openHiddenTerminal, report, sshOptions, timed, times } from './remote-figures'

const run = promisify(execFile)

export async function measureTransfers(program: string): Promise<void> {
  const host = await startSSHHost()
  host.installService()
  const app = await startApp(withServers([host], { program }))
  try {
    const window = await connectedWindow(app)
    await showServer(window)
    await openHiddenTerminal(window)
    await compare(host, app, window, 1024)
    host.line.roundTripMs = 80
    await compare(host, app, window, 100)
  } finally {
    await app.stop()
    await host.stop()
  }
}

async function compare(
  host: SSHHost,
  app: DrivenApp,
  window: DrivenWindow,
  mebibytes: number,
): Promise<void> {
  console.log(`\n${mebibytes} MiB, ${host.line.roundTripMs} ms on the line`)
  const [local, remote] = [join(app.home, 'large'), join(host.home, 'large')]
  const atHost = `${host.user}@127.0.0.1:${remote}`
  await run('sh', ['-c', `head -c ${mebibytes * 2 ** 20} /dev/urandom > "$0" && sync "$0"`, local])
  const digest = await digestOf(local)

  const scp = (from: string, to: string) =>
    timed(() => run('/usr/bin/scp', ['-O', ...sshOptions(host), from, to], { env: {} }))
  const echo = () => sleep(100).then(() => window.evaluate<number>(`typeHidden('a')`))
  const quietEchoMs = await medianOf(30, echo)
  report('echo', quietEchoMs)

  const measure = async (name: string, scpMs: number, request: string, arrived: () => string) => {
    const before = await megabytesOf(app)
    let most = before
    const transfer = timed(() => window.evaluate(request))
    const echoes: number[] = []
    await Promise.all([
      repeatDuring(transfer, async () => echoes.push(await echo())),
      repeatDuring(transfer, async () => {
        most = Math.max(most, await sleep(200).then(() => megabytesOf(app)))
      }),
    ])
    const ms = await transfer
    if ((await digestOf(arrived())) !== digest) throw new Error(`The ${name} has another SHA-256.`)
    report(`${name} by scp`, scpMs)
    report(name, ms, `${times(ms, scpMs)}, the core grew by ${(most - before).toFixed(0)} MB`)
    report(`echo beside the ${name}`, median(echoes), times(median(echoes), quietEchoMs))
  }

  const scpUpMs = await scp(local, atHost)
  rmSync(remote)
  await measure('upload', scpUpMs, `quilfen.uploadLocalFiles('${host.home}', ['${local}'])`, () => remote)
  rmSync(local)
  const scpDownMs = await scp(atHost, local)
  rmSync(local)
  const open = `quilfen.openPathInDefaultApplication('${remote}')`
  await measure('download', scpDownMs, open, () => app.opened().at(-1)!)
  rmSync(remote)
  await window.evaluate('quilfen.clearOpenedFileCache()')
}

async function repeatDuring(work: Promise<unknown>, step: () => Promise<unknown>): Promise<void> {
  let hasEnded = false
  const end = () => (hasEnded = true)
  work.then(end, end)
  while (!hasEnded) await step()
}

async function digestOf(path: string): Promise<string> {
  return (await run('openssl', ['sha256', '-r', path])).stdout.slice(0, 64)
}

async function megabytesOf(app: DrivenApp): Promise<number> {
  const { stdout } = await run('ps', ['-o', 'rss=', '-p', String(app.process.pid)])
  return (Number(stdout) * 1024) / 1e6
}
