import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { onTestFinished } from 'vitest'

/** The system refuses these calls to the process, as for a disk that has no such thing. False where nothing can do that. */
export async function refuseCalls(pid: number, calls: string): Promise<boolean> {
  const tracer = spawn('strace', [
    ...['-f', '-p', String(pid), '-o', '/dev/null'],
    ...['-e', `trace=${calls}`, '-e', `inject=${calls}:error=EPERM`],
  ])
  const ended = once(tracer, 'close').catch(() => {})
  onTestFinished(async () => {
    tracer.kill()
    await ended
  })
  // It says so once it holds all threads.
  const [words] = await Promise.race([once(tracer.stderr, 'data'), ended.then(() => [''])])
  return String(words).includes('attached')
}
