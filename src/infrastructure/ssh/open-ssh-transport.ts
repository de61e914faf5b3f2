import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import { Duplex } from 'node:stream'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { endOpenSSH, keepErrors, startOpenSSH } from './openssh-process'
import { buildOpenSSHArgs, buildSSHEnvironment, OUTPUT_BEGINS, type SSHOverride } from './ssh-options'

const MAX_STDERR_BYTES = 64 * 1024

/** Runs a command on the machine, in an ssh process of its own. Its output follows `OUTPUT_BEGINS`. */
export function startSSH(
  profile: ConnectionProfile,
  override: SSHOverride,
  command: string,
): ChildProcessWithoutNullStreams {
  return startOpenSSH('ssh', buildOpenSSHArgs(profile, override, command), buildSSHEnvironment(override))
}

/** Gives of each piece of an output what the command itself has said, and nothing of its shell's profile. */
function ownOutput(): (piece: Buffer) => Buffer {
  let before: Buffer | undefined = Buffer.alloc(0)
  return piece => {
    if (!before) return piece
    const said = Buffer.concat([before, piece])
    const start = said.indexOf(OUTPUT_BEGINS)
    before = start < 0 ? said.subarray(-OUTPUT_BEGINS.length) : undefined
    return start < 0 ? Buffer.alloc(0) : said.subarray(start + OUTPUT_BEGINS.length)
  }
}

/**
 * The input and output of an ssh as one stream. Destroying it ends ssh. It never ends in peace: when ssh is gone it
 * fails with what ssh has said, by which callers decide whether to try again.
 */
export function childProcessDuplex(child: ChildProcessWithoutNullStreams): Duplex {
  const errors = keepErrors(child, MAX_STDERR_BYTES)
  const own = ownOutput()
  let hasAnswered = false
  const stream = new Duplex({
    read: () => child.stdout.resume(),
    // A broken pipe says less than ssh is about to.
    write: (chunk, _encoding, done) => child.stdin.write(chunk, () => done()),
    final: done => child.stdin.end(() => done()),
    destroy(error, done) {
      endOpenSSH(child)
      child.stdout.destroy()
      done(error)
    },
  })
  child.stdout.on('data', chunk => {
    const answer = own(chunk)
    if (answer.length === 0) return
    // What came before the first answer, such as the server's banner, is not why the connection ends later.
    if (!hasAnswered) errors.take()
    hasAnswered = true
    if (!stream.push(answer)) child.stdout.pause()
  })
  child.on('error', error => stream.destroy(error))
  child.on('close', (status, signal) => {
    stream.destroy(new Error(errors.take() || `OpenSSH exited with ${signal ?? status ?? 'unknown status'}.`))
  })
  return stream
}
