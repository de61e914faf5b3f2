/**
 * Gives the shapes of a machine's readings, from two summary percentages to full details with
 * disks and processes.
 */
export interface SystemMetrics {
  cpuUsagePercent: number
  memoryUsagePercent: number
}

/**
 * Uptime and byte counts are texts, so they need byteCount before any arithmetic or comparison.
 */
export interface SystemDetails {
  hostName: string
  osVersion: string
  uptimeSeconds: string
  cpuUsagePercent: number
  cpuBrand: string
  logicalCores: number
  loadAverageOne: number
  loadAverageFive: number
  loadAverageFifteen: number
  coreUsagePercents: number[]
  usedMemoryBytes: string
  totalMemoryBytes: string
  usedSwapBytes: string
  totalSwapBytes: string
  disks: SystemDisk[]
  processes: SystemProcess[]
}

export interface SystemDisk {
  mountPoint: string
  totalBytes: string
  availableBytes: string
}

/**
 * The CPU share is a number, but memory is text: compared as text, '9' would outrank '10'.
 */
export interface SystemProcess {
  pid: number
  name: string
  cpuUsagePercent: number
  memoryBytes: string
}
