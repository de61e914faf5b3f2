import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { platform } from 'node:os'
import { relative } from 'node:path'
import { resolvedPath } from '../resolved-path'
import type { Installation, Program } from './installation'

/** The service's other verbs run in processes of their own, and end by themselves. */
const COMMANDS = {
  service: '/quilfen-service.js run',
  keeper: '/run-keeper.js ',
}

/** A browser's processes alone can have a megabyte of arguments. */
const LARGEST_OUTPUT_BYTES = 64 * 1024 * 1024

interface RunningProgram {
  pid: number
  /** The folder that it runs from, within the installation. */
  build: string
}

/** Found by their command lines, which unlike a file with a process id cannot be out of date. */
export function runningPrograms({ builds }: Installation, program: Program): RunningProgram[] {
  // Programs start themselves from where the links on their way lead.
  const folder = resolvedPath(builds)
  return ownProcesses()
    .filter(({ command }) => command.startsWith(`${folder}/`) && command.includes(COMMANDS[program]))
    .map(({ pid, command }) => ({ pid, build: relative(folder, command).split('/')[0]! }))
}

/** Another user can give a process any command line. */
function ownProcesses(): { pid: number; command: string }[] {
  const userId = String(process.getuid!())
  if (platform() === 'linux') {
    return readdirSync('/proc')
      .filter(name => /^\d+$/.test(name) && /^Uid:\s+(\d+)/m.exec(contentOf(name, 'status'))?.[1] === userId)
      .map(name => ({ pid: Number(name), command: contentOf(name, 'cmdline').split('\0').join(' ').trim() }))
  }
  // What follows a "=" names the column, commas included.
  const words = ['-xww', '-U', userId, '-o', 'pid=', '-o', 'command=']
  const options = { encoding: 'utf8', maxBuffer: LARGEST_OUTPUT_BYTES } as const
  const lines = execFileSync('/bin/ps', words, options).split('\n')
  return lines.map(line => {
    const [, pid, command = ''] = /^\s*(\d+)\s+(.*)$/.exec(line) ?? []
    return { pid: Number(pid), command }
  })
}

/** Empty for a process that has just ended. */
function contentOf(pid: string, file: 'status' | 'cmdline'): string {
  try {
    return readFileSync(`/proc/${pid}/${file}`, 'utf8')
  } catch {
    return ''
  }
}
