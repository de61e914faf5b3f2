import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { readdir, rm, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join, relative } from 'node:path'
import { parseJson } from '../../domain/parse-json'
import { inDataFolder, profileFolder } from '../chromium/profile'
import { applicationDataFolder } from '../computer'

/** The names of all partitions ever used. Chromium's folders do not show them. */
const LIST = 'partitions.json'

export function rememberPartition(name: string): void {
  if (!isPartitionKnown(name)) writePartitions([...knownPartitions(), name])
}

/** False for one that no page has ever used, and in which there is nothing. */
export function isPartitionKnown(name: string): boolean {
  return knownPartitions().includes(name)
}

/** Removes what the partitions whose names begin with the prefix have stored. Chromium must not be running. */
export async function removePartitions(namePrefix: string): Promise<void> {
  const names = knownPartitions()
  const removed = names.filter(name => withoutKind(name).startsWith(namePrefix))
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

/** Chromium names them by a hash, once for what it stores and once for its cache. */
async function foldersOf(name: string): Promise<string[]> {
  const hash = createHash('sha256').update(withoutKind(name)).digest('hex').slice(0, 12).toUpperCase()
  const folders: string[] = []
  for (const root of [profileFolder(), cacheFolder()]) {
    const parent = join(root, 'Default/Storage/ext')
    for (const app of await namesIn(parent)) {
      if ((await namesIn(join(parent, app))).includes(hash)) folders.push(join(parent, app, hash))
    }
  }
  return folders
}

/** Chromium keeps the caches of a profile below the configuration folder apart from it. */
function cacheFolder(): string {
  const caches =
    process.platform === 'darwin'
      ? join(homedir(), 'Library/Caches')
      : process.env.XDG_CACHE_HOME || join(homedir(), '.cache')
  return join(caches, relative(applicationDataFolder(), profileFolder()))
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
  writeFileSync(path, JSON.stringify(names), { mode: 0o600 })
}

function namesIn(folder: string, recursive = false): Promise<string[]> {
  return readdir(folder, { recursive }).catch(() => [])
}
