import { lstat, realpath } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { undefinedWhenMissing } from '../files/when-missing'
import { Failure } from '../requests/failure'
import { recordsOf, runGit } from './run-git'

/** What Git LFS itself writes into a repository. Others of its keys name programs, or folders to write to. */
const HARMLESS_LFS_KEY = /^lfs\.(repositoryformatversion|(.+\.)?(url|pushurl|access|locksverify))$/

interface Setting {
  key: string
  value: string
  isUsers: boolean
}

/** Options for Git that decide through which filters it passes a working file to compare it. */
export interface FilterSettings {
  /** As the user's own configuration has them, whatever the repository's says. */
  usersOnly: string[]
  none: string[]
}

export async function readFilterSettings(folder: string): Promise<FilterSettings> {
  const settings = await readSettings(folder)
  const keys = [...new Set(settings.map(({ key }) => key))].filter(key => key.startsWith('filter.'))
  requireOverridable(folder, keys)
  const none = keys.flatMap(key => ['-c', `${key}=`])
  const users = new Map(settings.filter(({ isUsers }) => isUsers).map(({ key, value }) => [key, value]))
  const lfsStorage = await readLfsStorage(folder, users)
  if (!lfsStorage || settings.some(steersLfs)) return { usersOnly: none, none }
  const usersOnly = keys.flatMap(key => ['-c', `${key}=${users.get(key) ?? ''}`])
  return { usersOnly: [...usersOnly, ...lfsStorage], none }
}

/**
 * Tells Git LFS where it keeps its files, which it may find elsewhere than Git does. Undefined when a link leads from there:
 * at each run it deletes what it does not know from its folder "tmp".
 */
async function readLfsStorage(
  folder: string,
  users: ReadonlyMap<string, string>,
): Promise<string[] | undefined> {
  if (!users.has('filter.lfs.clean') || users.has('lfs.storage')) return []
  const [realFolder, gitFolder] = await Promise.all([
    realpath(folder),
    runGit(folder, 'rev-parse', '--git-common-dir').catch(() => ''),
  ])
  // Where Git finds no repository, or refuses another user's, there is nothing to filter.
  if (!gitFolder) return undefined
  const storage = join(resolve(realFolder, gitFolder.replace(/\n$/, '')), 'lfs')
  const places = [storage, join(storage, 'tmp'), join(storage, 'objects')]
  const found = await Promise.all(places.map(place => lstat(place).catch(undefinedWhenMissing)))
  const isOwn = !found.some(entry => entry?.isSymbolicLink()) && !storage.includes('\n')
  return isOwn ? ['-c', `lfs.storage=${storage}`] : undefined
}

/** Neither "=" nor a byte that is not text can be part of a key on the command line. */
export function requireOverridable(folder: string, keys: readonly string[]): void {
  if (keys.some(key => /[=\ufffd]/.test(key)))
    throw new Failure('GIT_FAILED', `${folder}: this repository has a filter that cannot be switched off`)
}

/** Git LFS reads the configuration as lines of "key=value", so a name or a value can smuggle in another key. */
function steersLfs({ key, value, isUsers }: Setting): boolean {
  const keys = `${key}=${value}`.split('\n').map(line => line.split('=')[0]!)
  return !isUsers && keys.some(read => /^\s*lfs\./i.test(read) && !HARMLESS_LFS_KEY.test(read))
}

/** "scope<nul>key<newline>value<nul>". An included file has the scope of the one that includes it. */
export async function readSettings(folder: string): Promise<Setting[]> {
  const output = await runGit(folder, 'config', '--list', '--show-scope', '-z').catch((failure: Failure) => {
    if (!failure.message.includes('unknown option')) throw failure
    return listWithScopes(folder)
  })
  return [...output.matchAll(/(\w+)\0([^\n\0]*)(?:\n([^\0]*))?\0/g)].map(
    ([, scope, key = '', value = 'true']) => ({
      key,
      value,
      isUsers: scope === 'global' || scope === 'system',
    }),
  )
}

/** The same from Git before version 2.26, as on Ubuntu 20.04. */
async function listWithScopes(folder: string): Promise<string> {
  const list = async (...scope: string[]) =>
    recordsOf(await runGit(folder, 'config', '--list', '--includes', '-z', ...scope))
  // Without such a file it fails.
  const [all, ...users] = await Promise.all([
    list(),
    list('--system').catch(() => []),
    list('--global').catch(() => []),
  ])
  const others = all.filter(setting => !users.flat().includes(setting))
  const scoped = (scope: string, settings: string[]) => settings.map(setting => `${scope}\0${setting}\0`)
  return [...scoped('global', users.flat()), ...scoped('local', others)].join('')
}
