/*
 * Times an upload and a download in the application against scp with the same file and host, and
 * watches what a transfer does to typing and memory. `compare` makes one random file and moves it
 * up and down, first by scp and then by the application. During the application's transfer,
 * `repeatDuring` keeps measuring echoes in a hidden terminal and `watchGrowth` samples the core's
 * memory. A transfer counts only if the file arrives with the same digest.
 */
import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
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
    // The delay applies to the second comparison only, which uses a smaller file.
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
  // Random bytes cannot be compressed, so the line has to carry them all. `sync` writes them to
  // disk now instead of during the first transfer. The path reaches the shell as `$0` and needs no
  // quoting.
  await run('sh', ['-c', `head -c ${mebibytes * 2 ** 20} /dev/urandom > "$0" && sync "$0"`, local])
  const digest = await digestOf(local)

  // `-O` makes scp use its own older protocol instead of SFTP.
  const scp = (from: string, to: string) =>
    timed(() => run('/usr/bin/scp', ['-O', ...sshOptions(host), from, to], { env: {} }))
  const echo = () => sleep(100).then(() => window.evaluate<number>(`typeHidden('a')`))
  const quietEchoMs = await medianOf(30, echo)
  report('echo', quietEchoMs)

  // `arrived` is a function because a download's path is known only after the application has
  // opened the file.
  const measure = async (name: string, scpMs: number, request: string, arrived: () => string) => {
    const growth = await watchGrowth(app)
    // It is not awaited yet, so that echoes can be measured while it runs.
    const transfer = timed(() => window.evaluate(request))
    const echoes = await repeatDuring(transfer, echo)
    // Memory is read before the digest is made, so the check adds nothing to the figure.
    const grownMegabytes = growth.end()
    const ms = await transfer
    if ((await digestOf(arrived())) !== digest) throw new Error(`The ${name} has another SHA-256.`)
    report(`${name} by scp`, scpMs)
    report(name, ms, `${times(ms, scpMs)}, the core grew by ${grownMegabytes.toFixed(0)} MB`)
    report(`echo beside the ${name}`, median(echoes), times(median(echoes), quietEchoMs))
  }

  const scpUpMs = await scp(local, atHost)
  // Each copy is removed before the next transfer to the same path, so both ways write a new file.
  // One side always keeps the content until the last download.
  rmSync(remote)
  await measure('upload', scpUpMs, `quilfen.uploadLocalFiles('${host.home}', ['${local}'])`, () => remote)
  rmSync(local)
  const scpDownMs = await scp(atHost, local)
  rmSync(local)
  const open = `quilfen.openPathInDefaultApplication('${remote}')`
  await measure('download', scpDownMs, open, () => app.opened().at(-1)!)
  rmSync(remote)
  // The next comparison uses the same remote path, so a cached copy could take the place of a real
  // download.
  await window.evaluate('quilfen.clearOpenedFileCache()')
}

/**
 * Measures one after another until the work settles. The first measurement always runs, as the end
 * is noticed only after an `await`, so the list is never empty. A failure ends the loop as well,
 * and the caller gets it by awaiting the work itself.
 */
async function repeatDuring(work: Promise<unknown>, measure: () => Promise<number>): Promise<number[]> {
  let hasEnded = false
  const end = () => (hasEnded = true)
  work.then(end, end)
  const values = []
  while (!hasEnded) values.push(await measure())
  return values
}

async function digestOf(path: string): Promise<string> {
  // With `-r` openssl prints the digest first, and SHA-256 has 64 hexadecimal digits.
  return (await run('openssl', ['sha256', '-r', path])).stdout.slice(0, 64)
}

/** This process carries the line, which would stand still whenever it starts a program. So a shell does that. */
async function watchGrowth(app: DrivenApp) {
  // `rss=` prints the number without a heading. The loop also ends by itself when `ps` no longer
  // finds the process.
  const watcher = spawn('sh', ['-c', `while ps -o rss= -p ${app.process.pid}; do sleep 0.5; done`])
  const kibibytes: number[] = []
  watcher.stdout.on('data', line => kibibytes.push(Number.parseInt(line, 10)))
  // Waits for the first sample, which is the base for the growth, so the transfer cannot start
  // before it.
  await once(watcher.stdout, 'data')
  return {
    /** Gives the most by which the core's memory has grown, in MB. */
    end(): number {
      watcher.kill()
      // `ps` counts in KiB: from 200,000 to a peak of 250,000 is 51.2 MB. Memory given back later
      // does not lower the figure.
      return ((Math.max(...kibibytes) - kibibytes[0]!) * 1024) / 1e6
    },
  }
}
