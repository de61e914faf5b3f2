/*
 * Turns growing per-core time counters into percentages of load. The meter keeps a `Growth` that
 * supplies two readings; `read` matches their cores by position and divides the growth of busy
 * time by that of all time. Linux counters come from `/proc/stat`, others from `cpus()`, and the
 * unit cancels out in the division.
 */
import { readFile } from 'node:fs/promises'
import { cpus, platform } from 'node:os'
import { Growth } from './growth'

/** How long a core has worked and has been there, in whatever unit. */
interface CoreTimes {
  busy: number
  total: number
}

export interface ProcessorLoad {
  totalPercent: number
  corePercents: number[]
}

export class ProcessorLoadMeter {
  private readonly times = new Growth(platform() === 'linux' ? readLinuxTimes : readTimes)

  async read(): Promise<ProcessorLoad> {
    const [before, now] = await this.times.lately()
    const grown = now.counters.map(({ busy, total }, core) => {
      // A core that the earlier reading lacks is set against itself, so it grows by 0 and shows 0
      // %.
      const earlier = before.counters[core] ?? { busy, total }
      return { busy: busy - earlier.busy, total: total - earlier.total }
    })
    const sum = (field: keyof CoreTimes) => grown.reduce((all, core) => all + core[field], 0)
    return {
      totalPercent: percent({ busy: sum('busy'), total: sum('total') }),
      corePercents: grown.map(percent),
    }
  }
}

function percent({ busy, total }: CoreTimes): number {
  // Without any growth this is 0 and no division by zero; 30 busy of 40 give 75.
  return total > 0 ? Math.min(100, Math.max(0, (busy / total) * 100)) : 0
}

function readTimes(): CoreTimes[] {
  return cpus().map(({ times }) => {
    const busy = times.user + times.nice + times.sys + times.irq
    return { busy, total: busy + times.idle }
  })
}

/** `cpus` also asks every core for its clock rate, for which some kernels wait 20 ms each. */
async function readLinuxTimes(): Promise<CoreTimes[]> {
  const lines = (await readFile('/proc/stat', 'latin1')).matchAll(/^cpu\d+ (.+)$/gm)
  return [...lines].map(([, numbers]) => {
    const [user = 0, nice = 0, system = 0, idle = 0, waiting = 0, irq = 0, softIrq = 0, stolen = 0] = numbers!
      .split(' ')
      .map(Number)
    // The kernel counts guest time within `user` and `nice` already, so the columns after `stolen`
    // stay out.
    const busy = user + nice + system + irq + softIrq + stolen
    return { busy, total: busy + idle + waiting }
  })
}
