import { DISK_FAILURES, errorMessage } from '../../domain/error-message'
import { matchesThisBuild, readServiceProbe, type ServiceProbe } from '../local-service/service-probe'
import { loadVerifiedArtifacts, type RemotePlatform } from './release-manifest'
import { PLATFORM_COMMAND, PROBE_COMMAND, remoteInstallCommand, uploadCommand } from './remote-commands'
import { SSHFailure } from './run-ssh'

/** Runs a command on the one machine in question. */
export type RunRemotely = (command: string, input?: Uint8Array) => Promise<string>

interface RemoteProbe extends ServiceProbe {
  architecture: string
}

const ARCHITECTURES = new Map<string, RemotePlatform['architecture']>([
  ['aarch64', 'arm64'],
  ['arm64', 'arm64'],
  ['amd64', 'x86_64'],
  ['x86_64', 'x86_64'],
])

/** Changes nothing. A service that is missing or answers badly gives undefined; only a failure of ssh is thrown. */
export async function probeRemoteService(run: RunRemotely): Promise<RemoteProbe | undefined> {
  try {
    return parseProbe(await run(PROBE_COMMAND))
  } catch (error) {
    if (error instanceof SSHFailure) throw error
    return undefined
  }
}

/**
 * Installs this version of the service in the place of the probed one. Its terminals go on. `artifactsFor` names the
 * folder of the release, of which nothing leaves this computer unchecked.
 */
export async function installRemoteService(
  run: RunRemotely,
  probe: RemoteProbe | undefined,
  version: string,
  artifactsFor: (platform: RemotePlatform) => Promise<string>,
): Promise<void> {
  const platform = platformOf(probe ?? parseProbe(await run(PLATFORM_COMMAND)))
  const { service, keeper } = await loadVerifiedArtifacts(await artifactsFor(platform), platform, version)
  const write = (command: string, input?: Uint8Array) => run(command, input).catch(refuseFullDisk)
  await write(uploadCommand('service-artifact'), service.bytes)
  await write(uploadCommand('quilfen-session-keeper'), keeper.bytes)
  const installed = parseProbe(await write(remoteInstallCommand(platform.os, service.sha256, keeper.sha256)))
  if (!matchesThisBuild(installed, version)) {
    throw new Error('Remote service did not report the installed product version.')
  }
}

/** Programs complain of a full disk once for each file. */
function refuseFullDisk(error: unknown): never {
  const isFull = errorMessage(error).includes('No space left on device')
  throw isFull ? new Error(DISK_FAILURES.ENOSPC, { cause: error }) : error
}

function platformOf({ os, architecture: machine }: RemoteProbe): RemotePlatform {
  if (os !== 'linux' && os !== 'macos') throw new Error(`Remote bootstrap does not support ${os}.`)
  const architecture = ARCHITECTURES.get(machine)
  if (!architecture) throw new Error(`Remote architecture ${machine} is unsupported.`)
  return { os, architecture }
}

function parseProbe(text: string): RemoteProbe {
  const probe = readServiceProbe(text)
  if (probe?.architecture === undefined) throw new Error('Remote service probe returned invalid data.')
  return { ...probe, architecture: probe.architecture }
}
