/*
 * Turns raw system figures into what a panel can show: sizes, shares, uptimes and a short list of
 * processes. The numbers that may arrive as text pass through byteCount first, so the formatting
 * and sorting never meet NaN or a negative count from them.
 */
import { decimalText } from '../localization/decimal-text'
import { sizeUnit } from '../localization/size-unit'
import type { SystemProcess } from './system-records'

export const SYSTEM_PANEL_PROCESS_LIMIT = 8

export type ProcessOrder = 'cpu' | 'memory'

/** Counts of 64 bits come as decimal texts. Whatever is no count is 0. */
export function byteCount(value: unknown): number {
  const count = Number(value)
  // Number('many') is NaN and fails the finite check; without it, NaN would spread through every
  // later calculation.
  return Number.isFinite(count) && count > 0 ? count : 0
}

export function formatByteSize(value: unknown, locale: string): string {
  const units = ['B', 'KB', 'MB', 'GB', 'TB']
  let amount = byteCount(value)
  let unit = 0
  // The bound on unit keeps the index inside the list, so a huge amount stays in TB.
  while (amount >= 1024 && unit < units.length - 1) {
    amount /= 1024
    unit += 1
  }
  // Bytes are whole, and from 100 up a decimal adds little: 1536 gives 1.5 KB, 102400 gives 100
  // KB.
  return `${decimalText(amount, unit === 0 || amount >= 100 ? 0 : 1, locale)} ${sizeUnit(units[unit]!, locale)}`
}

/** In percent. */
export function usedShare(used: unknown, total: unknown): number {
  const whole = byteCount(total)
  // A total of zero would divide by zero, so it counts as nothing used.
  return whole > 0 ? Math.min(100, (byteCount(used) / whole) * 100) : 0
}

type Translate = (
  key: 'common.time.days' | 'common.time.hours' | 'common.time.minutes',
  values: { value: number },
) => string

/** In its two largest units, such as "3d 4h". */
export function formatUptime(seconds: unknown, translate: Translate): string {
  // 90061 seconds are 1501 whole minutes, hence 1 day and, from 25 hours modulo 24, 1 hour; the
  // last minute is dropped.
  const allMinutes = Math.floor(byteCount(seconds) / 60)
  const days = Math.floor(allMinutes / 1440)
  const hours = translate('common.time.hours', { value: Math.floor(allMinutes / 60) % 24 })
  if (days > 0) return `${translate('common.time.days', { value: days })} ${hours}`
  const minutes = translate('common.time.minutes', { value: allMinutes % 60 })
  return allMinutes >= 60 ? `${hours} ${minutes}` : minutes
}

/** The heaviest first. */
export function topProcesses<Process extends SystemProcess>(
  processes: readonly Process[],
  order: ProcessOrder,
  limit = SYSTEM_PANEL_PROCESS_LIMIT,
): Process[] {
  const byCPU = (one: Process, other: Process) => other.cpuUsagePercent - one.cpuUsagePercent
  const byMemory = (one: Process, other: Process) => byteCount(other.memoryBytes) - byteCount(one.memoryBytes)
  const [first, second] = order === 'cpu' ? [byCPU, byMemory] : [byMemory, byCPU]
  // The second measure decides only when the first gives 0, a tie. toSorted copies, so the
  // caller's readonly list keeps its order.
  return processes.toSorted((one, other) => first(one, other) || second(one, other)).slice(0, limit)
}
