import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { platform } from 'node:os'
import { relative } from 'node:path'
import type { Installation } from './installation'

/** The service's other verbs run in processes of their own, and end by themselves. */
const COMMANDS = {
  service: '/quilfen-service.js run',
  keeper: '/run-keeper.js ',
}

export type Program = keyof typeof COMMANDS

interface RunningProgram {
  pid: number
  /** The folder that it runs from, within the installation. */
  build: string
}

/** Found by their command lines, which unlike a file with a process id cannot be out of date. */
export function runningPrograms({ builds }: Installation, program: Program): RunningProgram[] {
  return allProcesses()
    .filter(({ command }) => command.startsWith(`${builds}/`) && command.includes(COMMANDS[program]))
    .map(({ pid, command }) => ({ pid, build: relative(builds, command).split('/')[0]! }))
}

function allProcesses(): { pid: number; command: string }[] {
  if (platform() === 'linux') {
    return readdirSync('/proc')
      .filter(name => /^\d+$/.test(name))
      .map(name => ({ pid: Number(name), command: commandOf(name) }))
  }
  const lines = execFileSync('/bin/ps', ['-axww', '-o', 'pid=,command='], { encoding: 'utf8' }).split('\n')
  return lines.map(line => {
    const [, pid, command = ''] = /^\s*(\d+)\s+(.*)$/.exec(line) ?? []
    return { pid: Number(pid), command }
  })
}

/** Empty for a process that has just ended. */
function commandOf(pid: string): string {
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8').split('\0').join(' ').trim()
  } catch {
    return ''
  }
}
