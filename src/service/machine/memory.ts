/*
 * Reads memory and swap from `/proc/meminfo` on Linux and through systeminformation on macOS, and
 * brings both to the same four figures. Used memory is the total less what is available.
 */
import { readFile } from 'node:fs/promises'
import { platform } from 'node:os'

/** All in bytes. What programs could have at once counts as free, although files are cached there. */
interface Memory {
  used: number
  total: number
  usedSwap: number
  totalSwap: number
}

export function readMemory(): Promise<Memory> {
  return platform() === 'linux' ? readLinuxMemory() : readMacMemory()
}

async function readLinuxMemory(): Promise<Memory> {
  const text = await readFile('/proc/meminfo', 'latin1')
  // The file's kB are 1024 bytes: 2048 kB gives 2097152. A name that is not listed counts as 0.
  const bytes = (name: string) => Number(new RegExp(`^${name}: +(\\d+) kB`, 'm').exec(text)?.[1] ?? 0) * 1024
  const [total, totalSwap] = [bytes('MemTotal'), bytes('SwapTotal')]
  return { total, used: total - bytes('MemAvailable'), totalSwap, usedSwap: totalSwap - bytes('SwapFree') }
}

async function readMacMemory(): Promise<Memory> {
  // Imported here so that Linux never loads it.
  const { mem } = await import('systeminformation/darwin/mem')
  const { total, available, swaptotal: totalSwap, swapused: usedSwap } = await mem()
  return { total, used: total - available, totalSwap, usedSwap }
}
