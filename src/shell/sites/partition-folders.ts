import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { readdir, rm, stat } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { parseJson } from '../../domain/parse-json'
import { inDataFolder, profileFolder } from '../chromium/profile'
import { applicationDataFolder, cachesFolder } from '../computer'

/** The names of all partitions ever used. Chromium's folders do not show them. */
const LIST = 'partitions.json'

/** Of the windows, whose partition stands beside those of sites. */
const WINDOWS_OWN = 'def'
const DEEPEST_HASH = 4

export function rememberPartition(name: string): void {
  if (!isPartitionKnown(name)) writePartitions([...knownPartitions(), name])
}

/** False for one that no page has ever used, and in which there is nothing. */
export function isPartitionKnown(name: string): boolean {
  return knownPartitions().includes(name)
}

/**
 * Removes what the partitions whose names begin with the prefix have stored, apart from those to be spared. Chromium
 * must not be running.
 */
export async function removePartitions(namePrefix: string, spared: readonly string[]): Promise<void> {
  const names = knownPartitions()
  const removed = names.filter(name => withoutKind(name).startsWith(namePrefix) && !spared.includes(name))
  if (removed.length === 0) return
  for (const name of removed) {
    for (const folder of await foldersOf(name)) await rm(folder, { recursive: true, force: true })
  }
  writePartitions(names.filter(name => !removed.includes(name)))
}

export async function partitionCacheBytes(name: string): Promise<number> {
  let bytes = 0
  for (const folder of await foldersOf(name)) {
    const cache = join(folder, 'Cache')
    for (const file of await namesIn(cache, true)) {
      const found = await stat(join(cache, file)).catch(() => undefined)
      if (found?.isFile()) bytes += found.size
    }
  }
  return bytes
}

/** Where Chromium looks for what a partition stores, whether or not it is there yet. A window must have been open. */
export async function partitionFolder(name: string): Promise<string> {
  const parent = await partitionsPath()
  if (parent === undefined) throw new Error('No window has been opened yet.')
  return join(profileFolder(), parent, folderName(name))
}

/** One for what it stores, and one for its cache. */
async function foldersOf(name: string): Promise<string[]> {
  const parent = await partitionsPath()
  if (parent === undefined) return []
  return [profileFolder(), cacheFolder()].map(root => join(root, parent, folderName(name)))
}

/**
 * Chromium keeps the partitions of sites beside that of the windows, below a hash in which a slash makes a further
 * folder.
 */
async function partitionsPath(below = 'Default/Storage/ext', depth = 0): Promise<string | undefined> {
  const names = await namesIn(join(profileFolder(), below))
  if (names.includes(WINDOWS_OWN)) return below
  if (depth === DEEPEST_HASH) return undefined
  for (const name of names) {
    const found = await partitionsPath(join(below, name), depth + 1)
    if (found !== undefined) return found
  }
  return undefined
}

function folderName(partition: string): string {
  return createHash('sha256').update(withoutKind(partition)).digest('hex').slice(0, 12).toUpperCase()
}

/** Chromium keeps the caches of a profile below the configuration folder apart from it. */
function cacheFolder(): string {
  return join(cachesFolder(), relative(applicationDataFolder(), profileFolder()))
}

function withoutKind(name: string): string {
  return name.replace(/^persist:/, '')
}

function knownPartitions(): string[] {
  try {
    const names = parseJson(readFileSync(inDataFolder(LIST), 'utf8'))
    return Array.isArray(names) ? names.filter(name => typeof name === 'string') : []
  } catch {
    return []
  }
}

function writePartitions(names: string[]): void {
  const path = inDataFolder(LIST)
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(`${path}.new`, JSON.stringify(names), { mode: 0o600 })
  renameSync(`${path}.new`, path)
}

function namesIn(folder: string, recursive = false): Promise<string[]> {
  return readdir(folder, { recursive }).catch(() => [])
}
