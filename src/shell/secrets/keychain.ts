import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

const UNLOCK_LIMIT_MS = 60_000
const NOT_FOUND_STATUS = 44

/** The password that the Keychain of macOS holds under these names. Where it has none, it takes the proposal. */
export async function keepPassword(service: string, account: string, proposal: string): Promise<string> {
  const find = () => security(['find-generic-password', '-s', service, '-a', account, '-w'])
  try {
    return await find()
  } catch (error) {
    if ((error as { code?: unknown }).code !== NOT_FOUND_STATUS) throw error
  }
  // As an argument, every process could read it.
  await security(['-i'], `add-generic-password -s "${service}" -a "${account}" -w "${proposal}"\n`)
  return find()
}

async function security(words: string[], input = ''): Promise<string> {
  const running = promisify(execFile)('/usr/bin/security', words, { timeout: UNLOCK_LIMIT_MS })
  // Its status tells when it has not read its input.
  running.child.stdin?.on('error', () => {}).end(input)
  return (await running).stdout.trim()
}
