import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, existsSync, mkdirSync, openSync, statSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { Installation } from './installation'
import { programFolder } from './program-folder'
import type { ServiceManager } from './service-manager'

const LONGEST_LOG_BYTES = 1024 * 1024
const LONGEST_START_MS = 10_000

/** Programs that were started from here and may not answer yet, which takes a while on a busy machine. */
const comingUp = new Set<string>()

/**
 * For machines on which nothing looks after a user's programs. They run in sessions of their own, so they outlive
 * whoever started them. After a fault the next client starts the service again, and the service the keeper.
 */
export function detachedPrograms({ commands, log }: Installation): ServiceManager {
  return {
    isRegistered: () => true,
    async register() {},
    unregister() {},
    async start(program) {
      const [installed, ...words] = commands[program]
      if (comingUp.has(installed)) return
      // Before anything is installed, as when a build is only tried out, this build's own programs are meant.
      const path = existsSync(installed) ? installed : join(programFolder(), basename(installed))
      const output = openLog(log)
      const child = spawn(path, words, {
        cwd: '/',
        detached: true,
        stdio: ['ignore', output, output],
      })
      closeSync(output)
      await once(child, 'spawn')
      child.unref()
      comingUp.add(installed)
      const isUp = () => void comingUp.delete(installed)
      child.on('exit', isUp)
      setTimeout(isUp, LONGEST_START_MS).unref()
    },
    async stop(program) {
      comingUp.delete(commands[program][0])
    },
    variables: async () => ({}),
  }
}

/** A long one begins anew. */
export function openLog(log: string): number {
  mkdirSync(dirname(log), { recursive: true, mode: 0o700 })
  const isLong = (statSync(log, { throwIfNoEntry: false })?.size ?? 0) > LONGEST_LOG_BYTES
  return openSync(log, isLong ? 'w' : 'a', 0o600)
}
