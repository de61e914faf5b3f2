import { readdirSync, readFileSync } from 'node:fs'

/**
 * Ends every process that has inherited a mark in its environment. What the application leaves running on
 * purpose, the service and its shells, is found this way, too.
 */
export async function endMarkedProcesses(mark: string): Promise<void> {
  const signals = ['SIGTERM', 'SIGKILL'] as const
  for (const signal of signals) {
    for (const pid of markedProcesses(mark)) end(pid, signal)
    const deadline = Date.now() + 2000
    while (markedProcesses(mark).length > 0 && Date.now() < deadline) {
      await new Promise(resolve => setTimeout(resolve, 20))
    }
  }
}

export function markedProcesses(mark: string): number[] {
  return readdirSync('/proc')
    .filter(name => /^\d+$/.test(name) && Number(name) !== process.pid)
    .filter(pid => environmentOf(pid).includes(mark))
    .map(Number)
}

function environmentOf(pid: string): string {
  try {
    return readFileSync(`/proc/${pid}/environ`, 'utf8')
  } catch {
    // It has just ended, or belongs to another user.
    return ''
  }
}

function end(pid: number, signal: NodeJS.Signals): void {
  try {
    process.kill(pid, signal)
  } catch {
    // It has just ended.
  }
}
