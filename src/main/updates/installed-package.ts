import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, readFileSync, realpathSync } from 'node:fs'
import { readdir, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { DISK_FAILURES } from '../../domain/error-message'
import { runProgram } from '../../infrastructure/run-program'
import { computer } from '../../shell/application'
import { cachesFolder } from '../../shell/computer'
import type { ReleaseFeed } from './release-feed'

const UPDATER_CACHE_DIRECTORY = 'quilfen-terminal-updater'
const MAXIMUM_OUTPUT_BYTES = 4096

const cache = join(cachesFolder(), UPDATER_CACHE_DIRECTORY)
const programs = dirname(computer.resources)
/** Beside each other lie the installed versions, and a link to the one that is started. */
const versionsFolder = dirname(programs)
const current = join(versionsFolder, 'current')

/** What updates this application, which only an installed package knows that was made with a feed. */
export function releaseFeed(): ReleaseFeed | undefined {
  const path = join(computer.resources, 'release-feed.json')
  if (!existsSync(path) || !existsSync(current) || realpathSync(current) !== programs) return undefined
  return JSON.parse(readFileSync(path, 'utf8'))
}

/** Removes earlier versions, and what an update has left behind. */
export async function pruneUpdaterCache(): Promise<void> {
  const names = await readdir(versionsFolder)
  // An installation outlives the application that has started it, and may copy from the cache.
  if (names.some(isBeingInstalled)) return
  // The next start may already have another version than this one.
  const kept = ['current', ...[programs, realpathSync(current)].map(path => basename(path))]
  const others = names.filter(name => !kept.includes(name))
  const removed = [cache, ...others.map(name => join(versionsFolder, name))]
  await Promise.all(removed.map(path => rm(path, { recursive: true, force: true })))
}

/** Where a release is downloaded to. */
export function releaseArchive(): string {
  mkdirSync(cache, { recursive: true, mode: 0o700 })
  return join(cache, 'release.tar.gz')
}

/** Lets the release install itself, as it does when its user unpacks it. */
export async function installRelease(archive: string): Promise<void> {
  const unpacked = join(cache, 'release')
  mkdirSync(unpacked)
  await run('tar', '-xzof', archive, '-C', unpacked, '--strip-components=1')
  await run(join(unpacked, 'install'))
}

/** Starts the version that is then installed as soon as this process has ended. Returns how to call that off. */
export async function startAgainAfterQuit(): Promise<() => void> {
  // The pipe closes with this process, and so the next one finds the data folder free.
  const words = ['-c', 'read _; exec "$0"', join(current, 'quillfen-terminal')]
  const next = spawn('/bin/sh', words, { detached: true, stdio: ['pipe', 'inherit', 'inherit'] })
  await once(next, 'spawn')
  return () => next.kill()
}

/** Whether the folder is that of an installation whose process still runs. */
function isBeingInstalled(name: string): boolean {
  const [, processId] = /^new\.(\d+)$/.exec(name) ?? []
  return processId !== undefined && existsSync(`/proc/${processId}`)
}

async function run(program: string, ...words: string[]): Promise<void> {
  const inEnglish = ['LC_ALL=C', program, ...words]
  const { status, output } = await runProgram('env', inEnglish, MAXIMUM_OUTPUT_BYTES, 'drop')
  if (status === 0) return
  // tar and cp say so for every single file.
  if (output.includes('No space left on device')) throw new Error(DISK_FAILURES.ENOSPC)
  throw new Error(output.split('\n', 1)[0] || `${basename(program)} has ended with status ${status}.`)
}
