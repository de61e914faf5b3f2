/*
 * Helpers for comparing the application with plain ssh and scp: they supply login options, type
 * into a terminal that is not drawn, and time, summarise and print the results.
 * `openHiddenTerminal` must have finished before a script calls `typeHidden`, which it puts into
 * the page. Measurements run one after another, so they do not disturb each other.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { DrivenWindow } from '../driver/driven-window'
import type { SSHHost } from '../remote/ssh-host'

/** With them plain ssh and scp log in to the host. */
export function sshOptions(host: SSHHost): string[] {
  const knownHosts = join(host.folder, 'known-hosts')
  // The host's key is written down beforehand, so ssh does not stop to ask about an unknown host.
  // `-F none` leaves out the configuration files.
  writeFileSync(knownHosts, host.knownHostsLine)
  return [
    '-F',
    'none',
    '-o',
    `UserKnownHostsFile=${knownHosts}`,
    '-o',
    `Port=${host.port}`,
    '-i',
    host.keyFile,
  ]
}

/** A terminal whose frames reach the page, but are not drawn. */
export function openHiddenTerminal(window: DrivenWindow): Promise<unknown> {
  // `typeHidden` listens before it sends and resolves with the time until the terminal's next
  // changed rows. It does not look for the text, so beside a flood the figure is the wait for the
  // next frame.
  return window.evaluate(`quilfen.createTemporaryTab().then(async ({ id, panes: [{ id: paneId }] }) => {
    const { epoch } = await quilfen.acquireControl(id, false)
    const paneSizes = [{ paneId, rows: 50, columns: 160 }]
    await quilfen.resizeTerminals({ sessionTabId: id, leaseEpoch: epoch, paneSizes })
    await quilfen.subscribeTerminal(paneId)
    globalThis.typeHidden = text => new Promise(resolve => {
      const start = performance.now()
      const off = quilfen.onServiceEvent(event => {
        if (event.paneId !== paneId || !event.rowPatches?.length) return
        off()
        resolve(performance.now() - start)
      })
      quilfen.sendInput(paneId, epoch, new TextEncoder().encode(text))
    })
  })`)
}

export async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

export async function medianOf(count: number, measure: (index: number) => Promise<number>): Promise<number> {
  const values = []
  for (let index = 0; index < count; index++) values.push(await measure(index))
  return median(values)
}

export function median(values: number[]): number {
  // Sorts a copy, so the caller's order stays. An even count gives the upper of the two middle
  // values: 4, 1, 3, 2 gives 3.
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)]!
}

/**
 * 150 against 100 gives `1.50 times`, so less than 1 means faster than the base.
 */
export function times(value: number, base: number): string {
  return `${(value / base).toFixed(2)} times`
}

export function report(name: string, medianMs: number, comparison = ''): void {
  console.log(name.padEnd(40), `${medianMs.toFixed(1).padStart(8)} ms`, comparison)
}
