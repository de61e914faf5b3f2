import { type ExecFileException, execFile } from 'node:child_process'
import { commandNotFound, Failure, timedOut } from '../requests/failure'

const LONGEST_RUN_MS = 20_000
const LARGEST_OUTPUT_BYTES = 64 * 1024 * 1024

/**
 * What Git prints about a folder. It only looks: it takes no locks that would make somebody's commit fail, asks
 * nothing, and starts no program that the repository names.
 */
export function runGit(folder: string, ...words: string[]): Promise<string> {
  const options = {
    env: { ...process.env, LC_ALL: 'C', GIT_OPTIONAL_LOCKS: '0', GIT_TERMINAL_PROMPT: '0' },
    timeout: LONGEST_RUN_MS,
    killSignal: 'SIGKILL',
    maxBuffer: LARGEST_OUTPUT_BYTES,
  } as const
  return new Promise((resolve, reject) => {
    execFile(
      'git',
      ['-C', folder, '-c', 'core.fsmonitor=false', ...words],
      options,
      (error, output, complaint) => (error ? reject(gitFailure(error, complaint, folder)) : resolve(output)),
    )
  })
}

function gitFailure(error: ExecFileException, complaint: string, folder: string): Failure {
  if (error.code === 'ENOENT') return commandNotFound('git')
  if (error.killed && error.signal === 'SIGKILL') return timedOut()
  if (/not a git repository/.test(complaint)) {
    return new Failure('NOT_A_GIT_REPOSITORY', `${folder}: this is not a Git repository`)
  }
  return new Failure('GIT_FAILED', complaint.trim() || error.message)
}
