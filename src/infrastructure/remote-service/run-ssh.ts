import { errorMessage } from '../../domain/error-message'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { explainRefusal } from '../ssh/locked-key'
import { startSSH } from '../ssh/open-ssh-transport'
import { finishOpenSSH } from '../ssh/openssh-process'
import { OUTPUT_BEGINS, type SSHOverride } from '../ssh/ssh-options'

const COMMAND_TIMEOUT_MS = 120_000
/** With this status ssh says that the failure is its own. */
const SSH_FAILED = 255
/** Comes behind what a command says, before its status. */
const OUTPUT_ENDS = 'quillfen-output-ends '

/** The command was not run, or nobody knows how it went. That says nothing about what it would have found. */
export class SSHFailure extends Error {}

/** Runs a command on the machine and gives what it has printed. */
export async function runSSH(
  profile: ConnectionProfile,
  override: SSHOverride,
  command: string,
  input?: Uint8Array,
): Promise<string> {
  const child = startSSH(profile, override, `(${command}); echo "${OUTPUT_ENDS}$?"`)
  const run = await finishOpenSSH(child, COMMAND_TIMEOUT_MS, input, OUTPUT_ENDS).catch(cause => {
    throw new SSHFailure(errorMessage(cause), { cause })
  })
  const { output, errors } = run
  const [before = '', said] = output.split(OUTPUT_BEGINS)
  const [answer, status] = said?.split(OUTPUT_ENDS) ?? []
  const ending = status === undefined ? run.ending : Number.parseInt(status, 10)
  if (ending === 0 && answer !== undefined) return answer
  const isOfSSH = status === undefined && (ending === SSH_FAILED || ending === null)
  const Failure = isOfSSH || said === undefined ? SSHFailure : Error
  if (ending === 'timedOut') throw new Failure('Remote command timed out.')
  if (ending === 'tooMuchOutput') throw new Failure('Remote command output exceeded its limit.')
  if (!isOfSSH && said === undefined) {
    throw new Failure(`The login shell of this account runs no commands. ${errors || before}`.trim())
  }
  const reason = await explainRefusal(errors, profile, override)
  throw new Failure(reason || `Remote command failed with exit ${ending ?? 'unknown'}.`)
}
