/*
 * Answers requests for the machine's load, memory, disks, processes and listening ports. Processor
 * load, memory and disks are measured from here, while the process list and the lasting facts come
 * from a separate thread. The short metrics and the full details use the same meter and the same
 * memory reading, so their figures are comparable.
 */
import { hostname, loadavg, uptime } from 'node:os'
import { usedShare } from '../../domain/machines/system-details'
import { readUntilKnown } from '../../domain/share-reads'
import type { RequestHandlers } from '../requests/requests'
import { SpareThreads } from '../threads/spare-threads'
import { listDisks } from './disks'
import { listListeningPorts } from './listening-ports'
import type { MachineCalls } from './machine-thread'
import threadSource from './machine-thread?thread'
import { readMemory } from './memory'
import { ProcessorLoadMeter } from './processor-load'

/** The machine's figures, which are measured only when somebody asks. */
export function machineRequests() {
  // Made once for both handlers, not for each request.
  const processors = new ProcessorLoadMeter()
  const threads = new SpareThreads<MachineCalls>(threadSource)
  const readFacts = readUntilKnown(() => threads.use(thread => thread.call('readMachineFacts')))

  return {
    async getSystemMetrics() {
      const [load, memory] = await Promise.all([processors.read(), readMemory()])
      return {
        systemMetrics: {
          cpuUsagePercent: load.totalPercent,
          memoryUsagePercent: usedShare(memory.used, memory.total),
        },
      }
    },

    async getSystemDetails() {
      // The parts are gathered side by side, so the slowest sets the time. If one of them rejects,
      // the whole request fails.
      const [load, memory, disks, processes, { osVersion, cpuBrand }] = await Promise.all([
        processors.read(),
        readMemory(),
        listDisks(),
        threads.use(thread => thread.call('listHeavyProcesses')),
        readFacts(),
      ])
      const [loadAverageOne = 0, loadAverageFive = 0, loadAverageFifteen = 0] = loadavg()
      // Byte counts and uptime are sent as strings, percentages as numbers. The number of cores is
      // the length of the measured list, so the two agree.
      return {
        systemDetails: {
          hostName: hostname(),
          osVersion,
          uptimeSeconds: String(Math.floor(uptime())),
          cpuUsagePercent: load.totalPercent,
          cpuBrand,
          logicalCores: load.corePercents.length,
          loadAverageOne,
          loadAverageFive,
          loadAverageFifteen,
          coreUsagePercents: load.corePercents,
          usedMemoryBytes: String(memory.used),
          totalMemoryBytes: String(memory.total),
          usedSwapBytes: String(memory.usedSwap),
          totalSwapBytes: String(memory.totalSwap),
          disks,
          processes,
        },
      }
    },

    async listListeningPorts() {
      return { listeningPorts: { ports: await listListeningPorts() } }
    },
  } satisfies Partial<RequestHandlers>
}
