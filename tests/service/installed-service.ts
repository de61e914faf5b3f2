/*
 * Installs the built service into a throwaway home folder, and hands a scenario the means to work
 * with it there. The carried programs are run with an environment that names this home, so each
 * installed service has its own socket, files and processes. What comes back can probe, update,
 * connect to and terminate that one service. The end of the test terminates it and removes the
 * folder, so a scenario need not clean up.
 */
import { execFile } from 'node:child_process'
import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { onTestFinished } from 'vitest'
import type { TerminalSnapshot } from '../../src/domain/terminals/grid'
import { connectClient } from '../../src/infrastructure/testing/connect-client'
import { servicePaths } from '../../src/service/service-paths'
import { testEnvironment } from '../../src/service/testing/test-environment'

export const RESOURCES = resolve(import.meta.dirname, '../../dist/resources')
export const SERVICE = 'service/Quillfen Service.app/Contents/MacOS/quilfen-service'
const KEEPER = 'bin/quilfen-session-keeper'

/** The programs that the application carries along. */
export const CARRIED_SERVICE = join(RESOURCES, SERVICE)
export const CARRIED_KEEPER = join(RESOURCES, KEEPER)

/** This build's service, installed for a home folder of its own, to which `way` may lead by a detour. */
export async function installService(
  prepare: (home: string) => void = () => {},
  way = (folder: string) => folder,
  variables: Record<string, string> = {},
  ownResources = RESOURCES,
) {
  // The real folder is kept beside home, because way may lead to it by another path and removal
  // needs the folder itself.
  const folder = mkdtempSync('/tmp/q-')
  const home = way(folder)
  prepare(home)
  // Variables win over the test environment. They are copied only after prepare has run, so
  // prepare may still add to the object that the caller passed.
  const environment = { ...testEnvironment(home), ...variables }
  const run = (program: string, ...words: string[]) =>
    promisify(execFile)(program, words, { env: environment })
  const install = (resources: string) =>
    run(join(resources, SERVICE), 'install-user-service', join(resources, KEEPER))
  const terminate = () => run(join(home, '.local/bin/quilfen-service'), 'terminate-user-service')

  // Registered before the installation, so that a failed one is cleaned up too. The service ends
  // first, while its folder is still there.
  onTestFinished(async () => {
    await terminate()
    rmSync(folder, { recursive: true })
  })
  await install(ownResources)

  return {
    home,
    terminate,
    installAgain: () => install(ownResources),
    async probe() {
      const { stdout } = await run(join(home, '.local/bin/quilfen-service'), 'probe')
      return JSON.parse(stdout)
    },
    /** The same programs under another name, as after a change of their code. */
    async installOtherBuild() {
      const resources = join(home, 'other-build')
      cpSync(ownResources, resources, { recursive: true, verbatimSymlinks: true })
      // The probe of a service installed from this copy then names another build.
      writeFileSync(join(resources, dirname(SERVICE), 'build'), '0123456789abcdef')
      await install(resources)
    },
    connect: (computer: string) => connectClient(servicePaths(home).socket, computer),
  }
}

export function textOf({ grid }: TerminalSnapshot): string {
  return grid.lines.map(line => line.runs.map(run => run.text).join('')).join('\n')
}
