import { readFile, realpath, rm, stat, writeFile } from 'node:fs/promises'
import { hostname } from 'node:os'
import { errorMessage } from '../../domain/error-message'
import { isOnNetworkDrive } from '../../domain/files/mounts'
import { answers } from '../connections/listen-alone'
import { undefinedWhenMissing } from '../files/when-missing'
import { listMounts } from '../machine/disks'
import type { ServicePaths } from '../service-paths'

const TOLD_EVERY_MS = 15_000
const GONE_AFTER_MS = 60_000

/**
 * Several machines may have one home folder, on a network drive. To each of them the sockets of the others look dead, and
 * its service would take their place, with all terminals and records. So the service tells in a file where it runs.
 * Gives the name of that machine if it is another one.
 */
export async function otherMachineIn({ machine, socket }: ServicePaths): Promise<string | undefined> {
  const name = await readFile(machine, 'utf8').catch(undefinedWhenMissing)
  // A machine can get another name while the service runs.
  if (!name || name === hostname() || (await answers(socket))) return undefined
  // The clocks of machines differ, so that of the drive counts.
  const look = `${machine}.look`
  await writeFile(look, '')
  const [told, now] = [await stat(machine).catch(undefinedWhenMissing), await stat(look)]
  await rm(look, { force: true })
  return told && now.mtimeMs - told.mtimeMs < GONE_AFTER_MS ? name : undefined
}

export function usedElsewhere(machine: string): Error {
  return new Error(
    `The service of this home folder runs on ${machine}, with its terminals. Connect to that machine, or end the service there first.`,
  )
}

/** Returns how to leave the home folder to others. `lost` is called when another machine has it already. */
export function holdHome(paths: ServicePaths, lost: () => void): () => Promise<void> {
  const ownName = hostname()
  let timer: NodeJS.Timeout | undefined
  const tell = async () => {
    if (await otherMachineIn(paths)) lost()
    else await writeFile(paths.machine, ownName, { mode: 0o600 })
  }
  const begin = async () => {
    if (!isOnNetworkDrive(await listMounts(), await realpath(paths.home))) return
    timer = setInterval(() => tell().catch(whileAway), TOLD_EVERY_MS)
    await tell()
  }
  const leave = async () => {
    clearInterval(timer)
    const name = await readFile(paths.machine, 'utf8').catch(undefinedWhenMissing)
    if (name === ownName) await rm(paths.machine, { force: true })
  }
  begin().catch(whileAway)
  return async () => {
    if (timer) await leave().catch(whileAway)
  }
}

/** A drive that does not answer is away for the other machines, too. */
function whileAway(error: unknown): void {
  console.error(`The home folder cannot be held: ${errorMessage(error)}`)
}
