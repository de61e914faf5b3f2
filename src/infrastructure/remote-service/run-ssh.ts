import { errorMessage } from '../../domain/error-message'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { ownOutput, startSSH } from '../ssh/open-ssh-transport'
import { finishOpenSSH } from '../ssh/openssh-process'
import type { SSHOverride } from '../ssh/ssh-options'

const COMMAND_TIMEOUT_MS = 120_000
/** With this status ssh says that the failure is its own. */
const SSH_FAILED = 255

/** The machine was not reached, refused the login or fell silent. That says nothing about the command. */
export class SSHFailure extends Error {}

/** Runs a command of the machine's login shell and gives what it has printed. */
export async function runSSH(
  profile: ConnectionProfile,
  override: SSHOverride,
  command: string,
  input?: Uint8Array,
): Promise<string> {
  const child = startSSH(profile, override, command)
  const { ending, output, errors } = await finishOpenSSH(child, COMMAND_TIMEOUT_MS, input).catch(cause => {
    throw new SSHFailure(errorMessage(cause), { cause })
  })
  if (ending === 0) return ownOutput()(Buffer.from(output)).toString()
  if (ending === 'timedOut') throw new SSHFailure('Remote command timed out.')
  if (ending === 'tooMuchOutput') throw new Error('Remote command output exceeded its limit.')
  const message = errors || `Remote command failed with exit ${ending ?? 'unknown'}.`
  throw ending === SSH_FAILED || ending === null ? new SSHFailure(message) : new Error(message)
}
