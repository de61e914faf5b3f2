/*
 * Turns one home folder into the names of sockets, state files and folders that runService and
 * startService work with.
 */
import { join } from 'node:path'
import { serviceLocations } from '../domain/service/service-locations'

export type ServicePaths = ReturnType<typeof servicePaths>

/** The files of a running service. Another home folder is another installation. */
export function servicePaths(home: string) {
  const { dataFolder, serviceId, socket } = serviceLocations(home, process.platform === 'darwin')
  // What belongs to a running service lies here, such as the tool's socket and the log.
  // startService makes the folder before it listens on that socket.
  const run = join(dataFolder, 'run')
  return {
    home,
    run,
    socket,
    keeperSocket: join(run, 'keeper.sock'),
    installationLock: join(run, 'lock.sock'),
    toolSocket: join(run, 'agent.sock'),
    log: join(run, 'service.log'),
    machine: join(run, 'machine'),
    serviceId,
    sshPort: join(dataFolder, 'ssh-port'),
    state: join(dataFolder, 'state'),
    plugIns: join(dataFolder, 'plug-ins'),
    workflows: join(dataFolder, 'workflows'),
    droppedFiles: join(home, '.cache/quilfen/dropped'),
    pastedFiles: join(home, '.cache/quilfen/pasted'),
  }
}
