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
  const processId = process.platform === 'linux' ? await groupFromProc(leader) : await groupFromPs(leader)
  return processId === undefined ? undefined : { processId, words: await wordsOf(processId) }
}

/** Undefined where the system does not tell, or when the process has ended. */
export async function findFolderOfProcess(processId: number): Promise<string | undefined> {
  return readlink(`/proc/${processId}/cwd`).catch(() => undefined)
}

async function groupFromProc(leader: number): Promise<number | undefined> {
  const status = await readFile(`/proc/${leader}/stat`, 'utf8').catch(() => undefined)
  // The program's name stands in parentheses and may have any characters itself.
  const fields = status?.slice(status.lastIndexOf(')') + 2).split(' ')
  return positive(fields?.[5])
}

async function groupFromPs(leader: number): Promise<number | undefined> {
  return positive(await ps('tpgid=', leader))
}

async function wordsOf(processId: number): Promise<string[]> {
  if (process.platform !== 'linux') return (await ps('args=', processId)).split(' ')
  const line = await readFile(`/proc/${processId}/cmdline`, 'utf8').catch(() => '')
  return line.split('\0').filter(word => word !== '')
}

function ps(column: string, processId: number): Promise<string> {
  return new Promise(resolve => {
    execFile('ps', ['-o', column, '-p', String(processId)], (_, output) => resolve(output.trim()))
  })
}

function positive(text: string | undefined): number | undefined {
  const number = Number(text)
  return number > 0 ? number : undefined
}
