import { spawn } from 'node:child_process'

const HELPER_TIMEOUT_MS = 15_000
const MAX_STDOUT_BYTES = 4 * 1024 * 1024
const MAX_STDERR_BYTES = 64 * 1024

/** Starts the cloud profile helper for one request. Secrets travel on its standard input and nowhere else. */
export async function askHelper(path: string, request: object): Promise<unknown> {
  const output = await runHelper(path, `${JSON.stringify(request)}\n`)
  try {
    return JSON.parse(output)
  } catch {
    // The parser's own message would quote the text, which may hold a secret.
    throw new Error('Cloud profile helper returned invalid JSON.')
  }
}

function runHelper(path: string, input: string): Promise<string> {
  const child = spawn(path, ['profiles', '--stdio'])
  let timer: NodeJS.Timeout
  return new Promise<string>((resolve, reject) => {
    const abort = (reason: string) => {
      child.kill('SIGKILL')
      reject(new Error(reason))
    }
    timer = setTimeout(abort, HELPER_TIMEOUT_MS, 'Cloud profile helper timed out.')
    const output = collect(child.stdout, MAX_STDOUT_BYTES, () =>
      abort('Cloud profile helper output exceeded its limit.'),
    )
    const errors = collect(child.stderr, MAX_STDERR_BYTES)
    let writeFailure: Error | undefined
    child.stdin.on('error', error => {
      writeFailure = error
      child.kill('SIGKILL')
    })
    child.on('error', reject)
    child.on('close', (status, signal) => {
      // A helper that fails before it has read its request says more by its status than the broken pipe does.
      if (writeFailure && !status)
        return abort(`Cloud profile helper request failed: ${writeFailure.message}`)
      if (status === 0) return resolve(output())
      const ending = signal ? `terminated by ${signal}` : `exited with status ${status}`
      reject(new Error(errors().trim() || `Cloud profile helper ${ending}.`))
    })
    child.stdin.end(input)
  }).finally(() => clearTimeout(timer))
}

function collect(stream: NodeJS.ReadableStream, limitBytes: number, onExcess?: () => void): () => string {
  const chunks: Buffer[] = []
  let receivedBytes = 0
  stream.on('data', (chunk: Buffer) => {
    receivedBytes += chunk.length
    if (receivedBytes <= limitBytes) chunks.push(chunk)
    else onExcess?.()
  })
  return () => Buffer.concat(chunks).toString()
}
