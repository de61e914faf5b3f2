import { execFile } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { promisify } from 'node:util'
import { versions } from '../../generated/versions'
import { runProgram } from '../run-program'
import { verifySameTeam } from './code-signature'
import { installedKeeperPath, installedLocalServicePath } from './installed-service'
import { readServiceProbe, type ServiceProbe, type ServiceStatus, serviceStatus } from './service-probe'

const PROBE_TIMEOUT_MS = 10_000
const MAXIMUM_OUTPUT_BYTES = 64 * 1024

/** The running application. Its resources carry the service and the keeper of the same build. */
export interface ClientBuild {
  packaged: boolean
  resources: string
}

export interface LocalServiceStatus extends ServiceStatus {
  currentAgentIntegrationVersion: string | null
}

/** Changes nothing. A service that is missing or answers badly counts as not installed. */
export async function inspectLocalService(targetVersion: string): Promise<LocalServiceStatus> {
  const probe = await probeInstalledService()
  const status = serviceStatus(probe, targetVersion)
  const isWhole =
    probe?.agentIntegrationVersion === versions.agentIntegration && existsSync(installedKeeperPath)
  return {
    ...status,
    updateRequired: status.updateRequired || (!isWhole && !status.clientUpdateRequired),
    currentAgentIntegrationVersion: probe?.agentIntegrationVersion ?? null,
  }
}

/** Two builds of one version differ only while the service is being worked on. */
export function isServiceOfThisBuild(build: ClientBuild): boolean {
  return buildOf(carriedServicePath(build)) === buildOf(installedKeeperPath)
}

/** Installs and starts this build's service, whatever is installed. Running terminals go on. */
export async function startLocalServiceForCurrentBuild(build: ClientBuild): Promise<void> {
  const service = carriedServicePath(build)
  const keeper = join(build.resources, 'bin/quilfen-session-keeper')
  if (!existsSync(service) || !existsSync(keeper)) {
    throw new Error('Bundled Quillfen service artifacts are missing.')
  }
  if (build.packaged && process.platform === 'darwin') {
    // The package's own Node.js runs this, signed like the rest of it.
    await verifySameTeam(process.execPath, [service, keeper])
  }
  await runServiceCommand(service, 'install-user-service', keeper)
}

/** The same, unless it would be a downgrade. */
export async function installLocalServiceForCurrentBuild(build: ClientBuild): Promise<LocalServiceStatus> {
  const targetVersion = versions.products.desktop
  const { clientUpdateRequired, currentVersion } = await inspectLocalService(targetVersion)
  if (clientUpdateRequired) {
    throw new Error(
      `Local service ${currentVersion} requires a newer Quillfen client than ${targetVersion}. Refusing to downgrade the service.`,
    )
  }
  await startLocalServiceForCurrentBuild(build)
  return inspectLocalService(targetVersion)
}

/** Ends every terminal on this computer, the service and its keeper. */
export async function terminateLocalService(build: ClientBuild): Promise<void> {
  const service = [installedLocalServicePath, carriedServicePath(build)].find(existsSync)
  if (service === undefined) throw new Error('Bundled Quillfen service artifact is missing.')
  await runServiceCommand(service, 'terminate-user-service')
}

async function probeInstalledService(): Promise<ServiceProbe | undefined> {
  try {
    const { stdout } = await promisify(execFile)(installedLocalServicePath, ['probe'], {
      timeout: PROBE_TIMEOUT_MS,
    })
    return readServiceProbe(stdout)
  } catch {
    return undefined
  }
}

/** The bundle is named differently here than where its installer puts it. */
function carriedServicePath({ resources }: ClientBuild): string {
  return join(resources, 'service/Quillfen Service.app/Contents/MacOS/quilfen-service')
}

function buildOf(program: string): string | undefined {
  const path = join(dirname(program), 'build')
  return existsSync(path) ? readFileSync(path, 'utf8') : undefined
}

async function runServiceCommand(path: string, ...words: string[]): Promise<void> {
  const { status, output } = await runProgram(path, words, MAXIMUM_OUTPUT_BYTES, 'drop')
  if (status !== 0) {
    throw new Error(output || `Local service installer exited with status ${status ?? 'unknown'}.`)
  }
}
