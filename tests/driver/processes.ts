import { readdirSync, readFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'

export interface RunningProcess {
  pid: number
  /** The program and its arguments, with blanks between them. */
  command: string
}

/** The processes that have inherited a variable, such as "HOME=/tmp/one", in their environment. */
export function processesWith(variable: string): RunningProcess[] {
  return readdirSync('/proc')
    .filter(name => /^\d+$/.test(name) && Number(name) !== process.pid)
    .filter(pid => wordsOf(pid, 'environ').includes(variable))
    .map(pid => ({ pid: Number(pid), command: wordsOf(pid, 'cmdline').join(' ').trim() }))
}

/** Ends them all. What the application leaves running on purpose, the service and its shells, is among them. */
export async function endProcessesWith(variable: string): Promise<void> {
  for (const signal of ['SIGTERM', 'SIGKILL'] as const) {
    for (const { pid } of processesWith(variable)) end(pid, signal)
    const deadline = Date.now() + 2000
    while (processesWith(variable).length > 0 && Date.now() < deadline) {
      await sleep(20)
    }
  }
}

/** None for a process that has just ended, or belongs to another user. */
function wordsOf(pid: string, file: 'environ' | 'cmdline'): string[] {
  try {
    return readFileSync(`/proc/${pid}/${file}`, 'utf8').split('\0')
  } catch {
    return []
  }
}

function end(pid: number, signal: NodeJS.Signals): void {
  try {
    process.kill(pid, signal)
  } catch {
    // It has just ended.
  }
}
