import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import { Duplex } from 'node:stream'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { endOpenSSH, keepErrors, startOpenSSH } from './openssh-process'
import { buildOpenSSHArgs, buildSSHEnvironment, type SSHOverride } from './ssh-options'

const MAX_STDERR_BYTES = 64 * 1024

/** Runs a command on the machine, in an ssh process of its own. */
export function startSSH(
  profile: ConnectionProfile,
  override: SSHOverride,
  command: string,
): ChildProcessWithoutNullStreams {
  return startOpenSSH('ssh', buildOpenSSHArgs(profile, override, command), buildSSHEnvironment(override))
}

/**
 * The input and output of an ssh as one stream. Destroying it ends ssh. It never ends in peace: when ssh is gone it
 * fails with what ssh has said, by which callers decide whether to try again.
 */
export function childProcessDuplex(child: ChildProcessWithoutNullStreams): Duplex {
  const errors = keepErrors(child, MAX_STDERR_BYTES)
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
    if (!stream.push(chunk)) child.stdout.pause()
  })
  // What came before the first answer, such as the server's banner, is not why the connection ends later.
  child.stdout.once('data', errors.take)
  child.on('error', error => stream.destroy(error))
  child.on('close', (status, signal) => {
    stream.destroy(new Error(errors.take() || `OpenSSH exited with ${signal ?? status ?? 'unknown status'}.`))
  })
  return stream
}
