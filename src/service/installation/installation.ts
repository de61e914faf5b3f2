import { platform } from 'node:os'
import { join } from 'node:path'
import { serviceLocations } from '../../domain/service/service-locations'
import { servicePaths } from '../service-paths'

export type Program = 'service' | 'keeper'

/** Where the programs of one user's service are installed, and how they are started. */
export interface Installation {
  /** Has one folder for each build, and `current`, which leads to the one in use. */
  builds: string
  current: string
  /** macOS grants access to files to this bundle at this place, so it is only ever changed inside. */
  bundle?: string
  /** Runs both programs from there, if the system grants access to files by place. */
  node?: string
  /** The folder of the user's own commands. */
  bin: string
  commands: Record<Program, [path: string, ...words: string[]]>
  /** What the programs say when nobody else keeps it. */
  log: string
}

export function installationIn(home: string): Installation {
  const isMac = platform() === 'darwin'
  const { builds, current, bundle, node, service, keeper } = serviceLocations(home, isMac)
  const { keeperSocket, log } = servicePaths(home)
  return {
    builds,
    current,
    ...(isMac && { bundle, node }),
    bin: join(home, '.local/bin'),
    commands: { service: [service, 'run'], keeper: [keeper, keeperSocket] },
    log,
  }
}
