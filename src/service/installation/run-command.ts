import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { findProgram } from '../../infrastructure/find-program'

const LONGEST_RUN_MS = 30_000

/** Rejects with what the program complained about. */
export async function run(program: string, words: string[], environment = process.env): Promise<void> {
  await outputOf(program, words, environment)
}

export async function outputOf(
  program: string,
  words: string[],
  environment: NodeJS.ProcessEnv,
  longestMs = LONGEST_RUN_MS,
): Promise<string> {
  return (
    await promisify(execFile)(await findProgram(program), words, { env: environment, timeout: longestMs })
  ).stdout
}
