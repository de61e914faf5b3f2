import { execFile } from 'node:child_process'
import { findProgram } from '../../../infrastructure/find-program'
import { recordsOf } from '../../git/run-git'
import { limitMemory } from '../../limit-memory'
import { LONGEST_SEARCH_MS } from './walk'

/** Of paths for one run of grep, well below what any system allows for a command line. */
const BATCH_LENGTH = 100_000
const RUNS_AT_ONCE = 4

/**
 * Those of the files that may hold the word, in their order. Node.js takes several times as long as grep to open a
 * file, and reads on one core.
 */
export async function* filesHolding(word: string, files: AsyncIterable<string[]>): AsyncGenerator<string> {
  const runs: Promise<string[]>[] = []
  let batch: string[] = []
  let length = 0
  for await (const paths of files) {
    for (const path of paths) {
      batch.push(path)
      length += path.length
      if (length < BATCH_LENGTH) continue
      runs.push(grep(word, batch))
      batch = []
      length = 0
      if (runs.length === RUNS_AT_ONCE) yield* await runs.shift()!
    }
  }
  if (batch.length > 0) runs.push(grep(word, batch))
  for (const run of runs) yield* await run
}

/** All of the files when grep does not run to its end. The paths are absolute, so none is taken for an option. */
async function grep(word: string, paths: string[]): Promise<string[]> {
  const options = {
    env: { PATH: process.env.PATH, LC_ALL: 'C' },
    timeout: LONGEST_SEARCH_MS,
    killSignal: 'SIGKILL',
  } as const
  const program = await findProgram('grep')
  return new Promise(resolve => {
    const search = execFile(
      program,
      ['-lsF', '--null', '--devices=skip', '-e', word, ...paths],
      options,
      (error, output, complaint) => {
        // Its status also tells of no match, and of a file that could not be read.
        const hasRun = !error || (typeof error.code === 'number' && complaint === '')
        resolve(hasRun ? recordsOf(output) : paths)
      },
    )
    limitMemory(search)
  })
}
