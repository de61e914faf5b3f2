import { homedir } from 'node:os'
import { nameProcess } from '../infrastructure/name-process'
import { nameTimeZone } from '../infrastructure/name-time-zone'
import { keepAnnounced } from './discovery/keep-announced'
import { installationIn } from './installation/installation'
import { isSameBuild } from './installation/program-folder'
import { presentServiceManager } from './installation/service-managers'
import { holdHome, otherMachineIn, usedElsewhere } from './installation/shared-home'
import { connectKeeper } from './keeper/link/connect-keeper'
import { outliveFaults } from './outlive-faults'
import { startService } from './service'
import { servicePaths } from './service-paths'
import { reachKeeper } from './terminals/reach-keeper'

/** Runs until the process is asked to end. A second service leaves the first one alone, also that of another machine. */
export async function runService(): Promise<void> {
  nameProcess('quilfen-service')
  nameTimeZone()
  // The loader of this module has started the threads. Programs that are started from here get their own number.
  delete process.env.UV_THREADPOOL_SIZE
  const paths = servicePaths(homedir())
  const elsewhere = await otherMachineIn(paths)
  if (elsewhere) return console.error(usedElsewhere(elsewhere).message)
  const startKeeper = () => presentServiceManager(installationIn(paths.home)).start('keeper')
  const service = await startService(paths, {
    reach: () => reachKeeper(() => connectKeeper(paths.keeperSocket), startKeeper),
    isOfThisBuild: ({ program }) => isSameBuild(program, process.argv[1]!),
  })
  if (!service) return

  outliveFaults()
  const stopAnnouncing = keepAnnounced(paths)
  const leaveHome = holdHome(paths, () => process.kill(process.pid, 'SIGTERM'))
  for (const signal of ['SIGTERM', 'SIGINT'] as const) {
    process.on(signal, async () => {
      stopAnnouncing()
      await service.close()
      await leaveHome()
      // Node.js itself would first wait for its threads, of which a drive that does not answer may hold some.
      // What would end with it is told here.
      process.emit('exit', 0)
      process.removeAllListeners(signal)
      process.kill(process.pid, signal)
    })
  }
}
