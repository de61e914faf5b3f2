import { readdirSync, readFileSync } from 'node:fs'
import { platform } from 'node:os'
import type { SystemProcess } from '../../domain/machines/system-records'
import { Growth, type Reading } from './growth'

/** What the kernel counts a process's time in, on every Linux. */
const TICKS_PER_SECOND = 100

interface ProcessTimes {
  pid: number
  name: string
  ticks: number
  memoryPages: number
}

const times = new Growth(readTimes)

/** Their load is that of one core, as `top` has it. */
export async function listProcesses(): Promise<SystemProcess[]> {
  if (platform() !== 'linux') return listMacProcesses()
  const [before, now] = await times.lately()
  const pageBytes = readPageBytes()
  return [...now.counters].map(([id, { pid, name, ticks, memoryPages }]) => {
    const grown = ticks - (before.counters.get(id)?.ticks ?? 0)
    return {
      pid,
      name,
      cpuUsagePercent: ((grown / TICKS_PER_SECOND) * 100) / secondsBetween(before, now),
      memoryBytes: String(memoryPages * pageBytes),
    }
  })
}

function secondsBetween(before: Reading<unknown>, now: Reading<unknown>): number {
  return (now.atMs - before.atMs) / 1000
}

/** By the process's id and start, since ids are given out again. */
function readTimes(): Map<string, ProcessTimes> {
  const found = new Map<string, ProcessTimes>()
  for (const pid of readdirSync('/proc').filter(name => /^\d/.test(name))) {
    const status = readStatus(pid)
    // The name may hold anything, brackets and blanks too.
    const end = status.lastIndexOf(')')
    if (end < 0) continue
    const fields = status.slice(end + 2).split(' ')
    found.set(`${pid} ${fields[19]}`, {
      pid: Number(pid),
      name: status.slice(status.indexOf('(') + 1, end),
      ticks: Number(fields[11]) + Number(fields[12]),
      memoryPages: Number(fields[21]),
    })
  }
  return found
}

/** Nothing of one that has just ended. */
function readStatus(pid: string): string {
  try {
    return readFileSync(`/proc/${pid}/stat`, 'utf8')
  } catch {
    return ''
  }
}

/** The kernel tells each program. */
function readPageBytes(): number {
  const facts = new BigUint64Array(new Uint8Array(readFileSync('/proc/self/auxv')).buffer)
  const PAGE_SIZE = 6n
  for (let at = 0; at < facts.length; at += 2) if (facts[at] === PAGE_SIZE) return Number(facts[at + 1])
  return 4096
}

async function listMacProcesses(): Promise<SystemProcess[]> {
  const { processes } = await import('systeminformation/processes')
  const { list } = await processes()
  return list.map(({ pid, name, cpu, memRss }) => ({
    pid,
    name,
    cpuUsagePercent: cpu,
    memoryBytes: String(memRss * 1024),
  }))
}
