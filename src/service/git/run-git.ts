import { type ExecFileException, execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { setImmediate as othersHadTheirTurn } from 'node:timers/promises'
import { promisify } from 'node:util'
import { InTurn } from '../../domain/in-turn'
import { findProgram } from '../../infrastructure/find-program'
import { absolutePlaces } from '../absolute-places'
import { limitMemory } from '../limit-memory'
import { commandNotFound, Failure, replyTooLarge, timedOut } from '../requests/failure'

const LONGEST_RUN_MS = 20_000
const LARGEST_OUTPUT_BYTES = 64 * 1024 * 1024
/** Far more than anybody's settings or worktrees take. All terminals would wait while a longer text is taken apart. */
const LONGEST_TEXT_BYTES = 4 * 1024 * 1024

/** Whoever made a repository has written its configuration. These hold over it. */
export const SETTINGS = [
  'core.fsmonitor=false',
  'core.hooksPath=/dev/null',
  // Else a diff writes the index, whatever it is told about locks.
  'diff.autoRefreshIndex=false',
]

/** Starting a program holds the loop for some milliseconds, and a repository can have dozens of worktrees. */
const starts = new InTurn()

/** For every Git that is to look at a folder without a change there. */
export const LOOKING = {
  GIT_OPTIONAL_LOCKS: '0',
  // A missing object is fetched with the command that the repository names. Older versions know only the second.
  GIT_NO_LAZY_FETCH: '1',
  GIT_ALLOW_PROTOCOL: 'none',
  // The user's filters run in the folder, where Python would look for its modules first.
  PYTHONSAFEPATH: '1',
}

const ENVIRONMENT = { ...LOOKING, LC_ALL: 'C', GIT_TERMINAL_PROMPT: '0', GIT_LITERAL_PATHSPECS: '1' }

/** Where they find programs, and what these load. */
const LISTS_OF_PLACES = ['PATH', 'LD_LIBRARY_PATH', 'PYTHONPATH', 'PERL5LIB']

function placesOutsideFolder(): Record<string, string> {
  const lists = LISTS_OF_PLACES.map(name => [name, process.env[name]] as const)
  return Object.fromEntries(lists.flatMap(([name, list]) => (list ? [[name, absolutePlaces(list)]] : [])))
}

/**
 * What Git prints about a folder. It only looks: it takes no locks that would make somebody's commit fail, asks
 * nothing, and starts no program that the repository names. What reads the content of working files needs more
 * care, and goes through a `Worktree`.
 */
export async function runGit(folder: string, ...words: string[]): Promise<string> {
  return (await readGit(folder, words, LONGEST_RUN_MS, LONGEST_TEXT_BYTES)).toString()
}

export async function readGit(
  folder: string,
  words: string[],
  longestMs = LONGEST_RUN_MS,
  maxBuffer = LARGEST_OUTPUT_BYTES,
): Promise<Buffer> {
  const options = { ...(await prepareRun(longestMs)), encoding: 'buffer', maxBuffer } as const
  const program = await findProgram('git')
  return new Promise((resolve, reject) => {
    const git = execFile(program, argumentsFor(folder, words), options, (error, output, complaint) => {
      if (error) reject(gitFailure(error, complaint.toString(), folder))
      else resolve(output)
    })
    limitMemory(git)
  })
}

/** Hands on, piece by piece, what can be longer than `readGit` answers: a list of all files. */
export async function streamGit(
  folder: string,
  words: string[],
  take: (piece: Buffer) => void,
): Promise<void> {
  const options = await prepareRun(LONGEST_RUN_MS)
  const program = await findProgram('git')
  const git = spawn(program, argumentsFor(folder, words), { ...options, stdio: ['ignore', 'pipe', 'ignore'] })
  limitMemory(git)
  git.stdout.on('data', take)
  const [code] = await once(git, 'close')
  if (code !== 0) throw new Failure('GIT_FAILED', `${folder}: Git cannot list the files`)
}

async function prepareRun(longestMs: number) {
  await starts.run(() => othersHadTheirTurn())
  if (process.platform === 'darwin') await requireDeveloperTools()
  return {
    env: { ...process.env, ...placesOutsideFolder(), ...ENVIRONMENT },
    timeout: longestMs,
    killSignal: 'SIGKILL',
  } as const
}

function argumentsFor(folder: string, words: string[]): string[] {
  return ['-C', folder, ...SETTINGS.flatMap(setting => ['-c', setting]), ...words]
}

const GIT_OF_MACOS = '/usr/bin/git'

let hasDeveloperTools = false

/** Without them, the Git of macOS opens a dialog that offers their installation, at every call. */
async function requireDeveloperTools(): Promise<void> {
  if (hasDeveloperTools) return
  const places = (process.env.PATH ?? '').split(':').map(folder => `${folder}/git`)
  if (places.find(existsSync) !== GIT_OF_MACOS) return
  await promisify(execFile)('xcode-select', ['-p']).catch(() => {
    throw commandNotFound('git')
  })
  hasDeveloperTools = true
}

/** The records of an output that was asked for with "-z". */
export function recordsOf(output: string | Buffer): string[] {
  return output.toString().split('\0').filter(Boolean)
}

function gitFailure(error: ExecFileException, complaint: string, folder: string): Failure {
  if (error.code === 'ENOENT') return commandNotFound('git')
  if (error.code === 'ERR_CHILD_PROCESS_STDIO_MAXBUFFER') return replyTooLarge()
  if (error.killed && error.signal === 'SIGKILL') return timedOut()
  if (/not a git repository/.test(complaint)) {
    return new Failure('NOT_A_GIT_REPOSITORY', `${folder}: this is not a Git repository`)
  }
  return new Failure('GIT_FAILED', complaint.trim() || error.message)
}
