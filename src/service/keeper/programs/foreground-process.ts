import { execFile } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { readdir, readFile, readlink, stat } from 'node:fs/promises'
import { isDeepStrictEqual, promisify } from 'node:util'

/** A network drive that has gone holds up lsof. */
const LONGEST_ANSWER_MS = 5000

/** The process to whose group a terminal's keys go. */
export interface ForegroundProcess {
  processId: number
  /** The program and its arguments. */
  words: string[]
  /** Changes when the process runs another program or gives itself another name. */
  image?: string | undefined
  /** A copy of the leader has them, too: a shell makes one for each program, which then takes the copy's place. */
  hasLeaderWords?: boolean
}

/**
 * `leader` is the process that was started in the terminal. Undefined when it has ended. Words take the system several
 * steps in other threads, so those of the one that was found `last` are only read again when it has changed.
 */
export async function findForegroundProcess(
  leader: number,
  last?: ForegroundProcess,
): Promise<ForegroundProcess | undefined> {
  const processId = await findForegroundId(leader)
  if (processId === undefined) return undefined
  const image = findImage(processId)
  if (image !== undefined && last?.processId === processId && last.image === image) return last
  const words = await readWords(processId)
  if (last?.processId === processId && isDeepStrictEqual(last.words, words)) return { ...last, image }
  const hasLeaderWords = processId === leader || isDeepStrictEqual(words, await readWords(leader))
  return { processId, words, image, hasLeaderWords }
}

export async function findForegroundId(leader: number): Promise<number | undefined> {
  const processId = Number(await readColumn(leader, 'tpgid'))
  return processId > 0 ? processId : undefined
}

/** A process that has ended stays in the system's list until somebody asks how. */
export async function isProcessRunning(processId: number): Promise<boolean> {
  const state = await readColumn(processId, 'state')
  return state !== '' && !state.startsWith('Z')
}

/** Cheap enough to be asked all the time, on every system. The negative number of a group asks for any process in it. */
export function exists(processId: number): boolean {
  try {
    return process.kill(processId, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/** Undefined when the process has ended. */
export async function findFolderOfProcess(processId: number): Promise<string | undefined> {
  if (process.platform !== 'linux') return (await askLsof('-a', '-d', 'cwd', '-p', String(processId)))[0]
  return readlink(`/proc/${processId}/cwd`).catch(() => undefined)
}

/** The programs that are nearest to the process come first. */
export async function findDescendants(processId: number, generations = 3): Promise<ForegroundProcess[]> {
  if (generations === 0) return []
  const list =
    process.platform === 'linux'
      ? await readFile(`/proc/${processId}/task/${processId}/children`, 'utf8').catch(() => '')
      : await ask('/usr/bin/pgrep', '-P', String(processId))
  const ids = (list.match(/\d+/g) ?? []).map(Number)
  const children = await Promise.all(ids.map(async id => ({ processId: id, words: await readWords(id) })))
  const later = await Promise.all(ids.map(id => findDescendants(id, generations - 1)))
  return [...children, ...later.flat()]
}

/** Whether a program of the shell waits to be taken up again, as after Control+Z. */
export async function hasSuspendedProgram(shellId: number): Promise<boolean> {
  const programs = await findDescendants(shellId, 1)
  const states = await Promise.all(programs.map(({ processId }) => readColumn(processId, 'state')))
  return states.some(state => state.startsWith('T'))
}

/**
 * Whether something in the background uses the terminal, for shells that do not tell. The helpers of a profile do not use
 * it, nor does what `nohup` keeps.
 */
export async function hasJob(shellId: number): Promise<boolean> {
  const programs = await findDescendants(shellId, 1)
  const areJobs = await Promise.all(
    programs.map(
      async ({ processId }) =>
        (await readColumn(processId, 'pgid')) !== String(shellId) &&
        (await findOpenFiles(processId)).some(path => /^\/dev\/(pts\/|ttys)/.test(path)),
    ),
  )
  return areJobs.includes(true)
}

/** The parent first. */
export async function findAncestors(processId: number): Promise<ForegroundProcess[]> {
  const parent = Number(await readColumn(processId, 'ppid'))
  if (!(parent > 1)) return []
  return [{ processId: parent, words: await readWords(parent) }, ...(await findAncestors(parent))]
}

export async function findOpenFiles(processId: number): Promise<string[]> {
  if (process.platform !== 'linux') return askLsof('-p', String(processId))
  const folder = `/proc/${processId}/fd`
  const descriptors = await readdir(folder).catch(() => [])
  return Promise.all(descriptors.map(name => readlink(`${folder}/${name}`).catch(() => '')))
}

/** The programs that hold a lock file, which stays behind when they are killed. */
export async function findLockHolders(path: string): Promise<ForegroundProcess[]> {
  const found = await stat(path, { bigint: true }).catch(() => undefined)
  if (!found) return []
  const list =
    process.platform === 'linux'
      ? (await readFile('/proc/locks', 'utf8')).match(new RegExp(`\\S+(?= \\S+:${found.ino} )`, 'g'))
      : (await ask('/usr/sbin/lsof', '-nPt', path)).match(/\d+/g)
  const ids = (list ?? []).map(Number)
  return Promise.all(ids.map(async id => ({ processId: id, words: await readWords(id) })))
}

/** The places behind the program's name in /proc, by the names of `ps`. */
const COLUMNS = { state: 0, ppid: 1, pgid: 2, tpgid: 5, startstack: 25 }

async function readColumn(processId: number, name: keyof typeof COLUMNS): Promise<string> {
  if (process.platform !== 'linux') return askPs(processId, name)
  return readStatus(processId).columns[COLUMNS[name]] ?? ''
}

/** Undefined where the system does not tell. */
function findImage(processId: number): string | undefined {
  if (process.platform !== 'linux') return undefined
  const { name, columns } = readStatus(processId)
  // Each program that starts gets its stack at another place.
  const stack = columns[COLUMNS.startstack]
  return stack === undefined || stack === '0' ? undefined : `${stack} ${name}`
}

/** At once: the system never has to wait for this, but whoever asks would wait for a thread on a busy machine. */
function readStatus(processId: number): { name: string; columns: string[] } {
  try {
    const status = readFileSync(`/proc/${processId}/stat`, 'utf8')
    // The name stands in parentheses and may have any characters itself.
    const end = status.lastIndexOf(')')
    return { name: status.slice(status.indexOf('(') + 1, end), columns: status.slice(end + 2).split(' ') }
  } catch {
    return { name: '', columns: [] }
  }
}

/** The program and its arguments; none when it has ended. */
export async function readWords(processId: number): Promise<string[]> {
  // `ps` parts words by blanks, of which this folder of every Mac has one itself.
  if (process.platform !== 'linux')
    return (await askPs(processId, 'args')).split(/(?<!\/Library\/Application) /)
  const line = await readFile(`/proc/${processId}/cmdline`, 'utf8').catch(() => '')
  return line.split('\0').filter(word => word !== '')
}

/** Those that it was started with; none when they are kept from us. */
export async function readVariables(processId: number): Promise<Record<string, string>> {
  const pairs =
    process.platform === 'linux'
      ? (await readFile(`/proc/${processId}/environ`, 'utf8').catch(() => '')).split('\0')
      : // Behind the arguments, and parted by blanks as those are.
        (await ask('/bin/ps', '-Eww', '-o', 'command=', '-p', String(processId))).split(' ')
  return Object.fromEntries(pairs.map(pair => [pair.split('=', 1)[0]!, pair.slice(pair.indexOf('=') + 1)]))
}

function askPs(processId: number, column: string): Promise<string> {
  return ask('/bin/ps', '-ww', '-o', `${column}=`, '-p', String(processId))
}

/** The names of open files. It would ask the network for the name of every address that a program talks to. */
async function askLsof(...words: string[]): Promise<string[]> {
  return (await ask('/usr/sbin/lsof', '-nP', '-Fn', ...words)).match(/(?<=^n).+/gm) ?? []
}

/** What a program has printed, also when it has failed with a part of its task. */
export async function ask(program: string, ...words: string[]): Promise<string> {
  // Without a language they write the letters of others as codes.
  const options = { env: { ...process.env, LC_ALL: 'en_US.UTF-8' }, timeout: LONGEST_ANSWER_MS }
  try {
    return (await promisify(execFile)(program, words, options)).stdout.trim()
  } catch (error) {
    // An agent's sandbox lets no `ps` start, which Node.js throws instead of telling.
    return ((error as { stdout?: string }).stdout ?? '').trim()
  }
}
