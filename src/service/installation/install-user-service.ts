import { copyFileSync, existsSync, mkdirSync, readdirSync, readlinkSync, rmSync, symlinkSync } from 'node:fs'
import { homedir, platform } from 'node:os'
import { isAbsolute, join } from 'node:path'
import { noteSSHPort } from '../discovery/ssh-port'
import { servicePaths } from '../service-paths'
import { copyNode, copyPrograms, holdsNode, holdsPrograms } from './copy-programs'
import { endProgram, startedByHand } from './end-program'
import { type Installation, installationIn } from './installation'
import { withInstallationLock } from './installation-lock'
import { ownBuild, programFolder } from './program-folder'
import { type Replacement, replaceFolder, replaceLink } from './replace-path'
import { runningPrograms } from './running-programs'
import { chooseServiceManager, presentServiceManager } from './service-managers'
import { untilServiceAnswers } from './until-service-answers'

/** What the system allows for the path of a socket, less what the service adds to the home folder. */
const LONGEST_HOME_BYTES = platform() === 'darwin' ? 47 : 51

/**
 * Installs this build beside the present one and starts its service in the place of the former. The session keeper
 * runs on with its terminals. When the new service does not answer, the former one comes back.
 */
export async function installUserService(keeperPath: string): Promise<void> {
  const home = homedir()
  if (Buffer.byteLength(home) > LONGEST_HOME_BYTES) {
    throw new Error(
      `The path of the home folder is too long for the service's socket. It may have ${LONGEST_HOME_BYTES} bytes: ${home}`,
    )
  }
  if (!isAbsolute(keeperPath)) throw new Error('The path of the session keeper must be absolute.')
  await withInstallationLock(home, () => install(home, keeperPath))
}

async function install(home: string, keeperPath: string): Promise<void> {
  const installation = installationIn(home)
  const isFirst = !existsSync(installation.current)
  const former = presentServiceManager(installation)
  const manager = await chooseServiceManager(installation)
  noteSSHPort(servicePaths(home).sshPort)
  const replacements = putInPlace(installation, keeperPath)
  try {
    await endProgram('service', installation, former)
    former.unregister()
    await manager.register()
    await manager.start('service')
    if ((await untilServiceAnswers(servicePaths(home).socket)) !== ownBuild()) throw startedByHand()
  } catch (error) {
    await endProgram('service', installation, manager)
    manager.unregister()
    for (const replacement of replacements.reverse()) replacement.undo()
    if (!isFirst) {
      await former.register()
      await former.start('service')
    }
    throw error
  }
  for (const replacement of replacements) replacement.keep()
  removeUnusedBuilds(installation)
}

function putInPlace({ builds, current, bin, bundle, node }: Installation, keeperPath: string): Replacement[] {
  const build = ownBuild()
  mkdirSync(builds, { recursive: true })
  mkdirSync(bin, { recursive: true })
  // A stopped service comes back by being installed again. That has to work on a full disk, too.
  const copies: Replacement[] = []
  if (bundle && !holdsNode(join(bundle, 'Contents/MacOS'))) {
    copies.push(replaceFolder(join(bundle, 'Contents'), contents => fillBundle(contents, current)))
  }
  if (!holdsPrograms(join(builds, build), keeperPath)) {
    copies.push(replaceFolder(join(builds, build), folder => copyPrograms(folder, keeperPath, node)))
  }
  return [
    ...copies,
    replaceLink(current, build),
    ...['quilfen-service', 'quilfen'].map(name => replaceLink(join(bin, name), join(current, name))),
  ]
}

/** With nothing that changes with each build: running terminals lose their access to files when their Node.js goes. */
function fillBundle(contents: string, current: string): void {
  const programs = join(contents, 'MacOS')
  mkdirSync(programs, { recursive: true })
  copyFileSync(join(programFolder(), '../Info.plist'), join(contents, 'Info.plist'))
  symlinkSync(join(current, 'quilfen-service'), join(programs, 'quilfen-service'))
  copyNode(programs)
}

/** A keeper may still run from an older build, and needs its files until it ends. A killed installation leaves parts. */
function removeUnusedBuilds(installation: Installation): void {
  const { builds, current } = installation
  const running = [...runningPrograms(installation, 'service'), ...runningPrograms(installation, 'keeper')]
  const used = [readlinkSync(current), ...running.map(({ build }) => build)]
  for (const name of readdirSync(builds)) {
    if (/^[0-9a-f]{16}\b/.test(name) && !used.includes(name)) rmSync(join(builds, name), { recursive: true })
  }
}
