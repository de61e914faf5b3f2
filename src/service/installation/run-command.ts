import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

const LONGEST_RUN_MS = 30_000

/** Rejects with what the program complained about. */
export async function run(program: string, words: string[], environment = process.env): Promise<void> {
  await promisify(execFile)(program, words, { env: environment, timeout: LONGEST_RUN_MS })
}
