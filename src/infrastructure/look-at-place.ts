import { spawn } from 'node:child_process'
import { lstat, readlink } from 'node:fs'
import { setImmediate, setTimeout as sleep } from 'node:timers/promises'
import { atExit } from './at-exit'

type Answer = (target?: string) => void

/** Looks at one place after another. At a silent one it stays until that answers. */
interface Lookout {
  look(path: string, answer: Answer): void
  end?(): void
}

/** Half of those that all file work of the process shares. */
const MOST_THREADS = 8
const PATIENCE_MS = 250

const idle: Lookout[] = Array(MOST_THREADS).fill({ look: lookFromThread })
const waiting: { path: string; answer: Answer }[] = []
let answers = 0
let isRelieving = false

/**
 * Tells where a link leads. Any other answer will do, also that nothing is there. However many places are silent, threads
 * are left for the others.
 */
export function lookAtPlace(path: string, answer: Answer): void {
  // Node.js itself refuses such a path.
  if (path.includes('\0')) {
    answer()
    return
  }
  waiting.push({ path, answer })
  const lookout = idle.pop()
  if (lookout) employ(lookout)
  else if (!isRelieving) void relieve()
}

function employ(lookout: Lookout): void {
  const next = waiting.shift()
  if (next) {
    lookout.look(next.path, target => {
      answers++
      next.answer(target)
      employ(lookout)
    })
  } else if (lookout.end && idle.length > 0) lookout.end()
  else idle.push(lookout)
}

/** When all threads stay away, processes look instead. They can wait for a drive without harm to anybody else. */
async function relieve(): Promise<void> {
  isRelieving = true
  while (waiting.length > 0) {
    const before = answers
    await sleep(PATIENCE_MS)
    // Whatever came while this process was busy is counted first.
    await setImmediate()
    const missing = answers === before ? Math.min(waiting.length, MOST_THREADS) : 0
    for (let count = 0; count < missing; count++) employ(startShell())
  }
  isRelieving = false
}

function lookFromThread(path: string, answer: Answer): void {
  lstat(path, (_, found) => {
    if (found?.isSymbolicLink()) readlink(path, (_, target) => answer(target))
    else answer()
  })
}

/** It stays for further looks: starting a process holds up this one for much longer than a look takes. */
function startShell(): Lookout {
  // The user's PATH and the current folder may lie on a silent drive, too.
  const surroundings = { cwd: '/', env: { PATH: '/usr/bin:/bin' } }
  const shell = spawn('/bin/sh', { ...surroundings, stdio: ['pipe', 'pipe', 'ignore'] })
  const end = atExit(() => shell.kill('SIGKILL'))
  shell.on('close', end)
  for (const part of [shell, shell.stdin]) part.on('error', () => {})
  shell.stdout.setEncoding('utf8')
  return {
    look(path, answer) {
      // Somebody may have ended it.
      const passOn = () => lookAtPlace(path, answer)
      if (!shell.stdin.writable) return passOn()
      let target = ''
      const read = (text: string) => {
        target += text
        if (!target.endsWith('\0')) return
        shell.off('close', passOn)
        shell.stdout.off('data', read)
        answer(target.slice(0, -1) || undefined)
      }
      shell.once('close', passOn)
      shell.stdout.on('data', read)
      const word = `'${path.replaceAll("'", "'\\''")}'`
      shell.stdin.write(`[ -h ${word} ] && readlink -n ${word}; printf '\\0'\n`)
    },
    end,
  }
}
