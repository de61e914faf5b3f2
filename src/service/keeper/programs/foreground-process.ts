import { execFile } from 'node:child_process'
import { readFile, readlink } from 'node:fs/promises'

/** The process to whose group a terminal's keys go. */
export interface ForegroundProcess {
  processId: number
  /** The program and its arguments. */
  words: string[]
}

/** `leader` is the process that was started in the terminal. Undefined when it has ended. */
export async function findForegroundProcess(leader: number): Promise<ForegroundProcess | undefined> {
  const processId = Number(await readColumn(leader, 'tpgid'))
  if (!(processId > 0)) return undefined
  return { processId, words: await readWords(processId) }
}

/** A process that has ended stays in the system's list until somebody asks how. */
export async function isProcessRunning(processId: number): Promise<boolean> {
  const state = await readColumn(processId, 'state')
  return state !== '' && !state.startsWith('Z')
}

/** Undefined where the system does not tell, or when the process has ended. */
export async function findFolderOfProcess(processId: number): Promise<string | undefined> {
  return readlink(`/proc/${processId}/cwd`).catch(() => undefined)
}

/** The places behind the program's name in /proc, by the names of `ps`. */
const COLUMNS = { state: 0, tpgid: 5 }

async function readColumn(processId: number, name: keyof typeof COLUMNS): Promise<string> {
  if (process.platform !== 'linux') return askPs(processId, name)
  const status = await readFile(`/proc/${processId}/stat`, 'utf8').catch(() => '')
  // The name stands in parentheses and may have any characters itself.
  return status.slice(status.lastIndexOf(')') + 2).split(' ')[COLUMNS[name]] ?? ''
}

async function readWords(processId: number): Promise<string[]> {
  if (process.platform !== 'linux') return (await askPs(processId, 'args')).split(' ')
  const line = await readFile(`/proc/${processId}/cmdline`, 'utf8').catch(() => '')
  return line.split('\0').filter(word => word !== '')
}

function askPs(processId: number, column: string): Promise<string> {
  return new Promise(resolve => {
    execFile('ps', ['-o', `${column}=`, '-p', String(processId)], (_, output) => resolve(output.trim()))
  })
}
