import { readdirSync, readFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'

export interface RunningProcess {
  pid: number
  /** The program and its arguments, with blanks between them. */
  command: string
}

/** The processes that have inherited a variable, such as "HOME=/tmp/one", in their environment. */
export function processesWith(variable: string): RunningProcess[] {
  return runningProcesses().filter(({ pid }) => wordsOf(String(pid), 'environ').includes(variable))
}

/** Chromium's processes lose their environment, and are known by their profile. */
export function chromiumProcesses(home: string): RunningProcess[] {
  return runningProcesses().filter(({ command }) => command.includes(`--user-data-dir=${home}/`))
}

function runningProcesses(): RunningProcess[] {
  return processIds().map(pid => ({ pid: Number(pid), command: wordsOf(pid, 'cmdline').join(' ').trim() }))
}

/** How often all processes of the application with this home have woken up since they began. */
export function countWakeUps(home: string): number {
  const mentionsHome = (pid: string) =>
    // Chromium's processes lose their environment.
    [...wordsOf(pid, 'environ'), ...wordsOf(pid, 'cmdline')].some(word => word.includes(home))
  return processIds()
    .filter(mentionsHome)
    .flatMap(pid => namesIn(`/proc/${pid}/task`).map(thread => `/proc/${pid}/task/${thread}/status`))
    .map(path => Number(/^voluntary_ctxt_switches:\s+(\d+)/m.exec(contentOf(path))?.[1] ?? 0))
    .reduce((sum, count) => sum + count, 0)
}

/** Ends them all. What the application leaves running on purpose, the service and its shells, is among them. */
export async function endProcesses(find: () => RunningProcess[]): Promise<void> {
  for (const signal of ['SIGTERM', 'SIGKILL'] as const) {
    // To look through all processes of the machine again and again would keep a processor busy.
    let running = find()
    for (const { pid } of running) end(pid, signal)
    const deadline = Date.now() + 2000
    while (running.length > 0 && Date.now() < deadline) {
      await sleep(20)
      running = running.filter(({ pid }) => contentOf(`/proc/${pid}/cmdline`) !== '')
    }
  }
}

function processIds(): string[] {
  return namesIn('/proc').filter(name => /^\d+$/.test(name) && Number(name) !== process.pid)
}

function wordsOf(pid: string, file: 'environ' | 'cmdline'): string[] {
  return contentOf(`/proc/${pid}/${file}`).split('\0')
}

/** Nothing of a process that has just ended, or belongs to another user. */
function contentOf(path: string): string {
  try {
    return readFileSync(path, 'utf8')
  } catch {
    return ''
  }
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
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
