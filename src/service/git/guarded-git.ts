import { join } from 'node:path'
import { Failure } from '../requests/failure'
import { readFilterSettings, readSettings, requireOverridable } from './filter-settings'
import { LOOKING, recordsOf, runGit, SETTINGS } from './run-git'

/** Besides filters, what Git runs to show something. */
const SHOWS_WITH_PROGRAM = /^(diff\.(external|.+\.(command|textconv))|merge\..+\.driver|gpg\.(.+\.)?program)$/

const INCLUDED = /^include(if\..+)?\.path$/

const LOOKED_INTO = '^submodule\\..+\\.ignore$'

/**
 * Variables for a Git that an agent with limited access starts in the folder: `git status` is enough to run what a repository
 * names. The user's own programs still run.
 */
export async function guardedGit(
  folder: string,
  access: 'read-only' | 'workspace-write',
): Promise<Record<string, string>> {
  const settings = await overridingSettings(folder, access).catch((failure: Failure) => {
    if (failure.code !== 'COMMAND_NOT_FOUND') throw failure
    return []
  })
  return { ...LOOKING, GIT_CONFIG_PARAMETERS: settings.map(quotedForGit).join(' ') }
}

async function overridingSettings(folder: string, access: string): Promise<string[]> {
  const [filters, settings, submoduleKeys] = await Promise.all([
    readFilterSettings(folder),
    readSettings(folder),
    submodulesToLookInto(folder),
  ])
  // What stands there now can be overridden, and not what the agent writes there.
  if (access === 'workspace-write' && settings.some(({ key, isUsers }) => !isUsers && INCLUDED.test(key)))
    throw new Failure(
      'GIT_FAILED',
      `${folder}: this repository includes settings (include.path) from files that an agent could change`,
    )
  const users = new Map(settings.filter(({ isUsers }) => isUsers).map(({ key, value }) => [key, value]))
  const keys = settings.map(({ key }) => key).filter(key => SHOWS_WITH_PROGRAM.test(key))
  requireOverridable(folder, [...keys, ...submoduleKeys])
  return [
    ...SETTINGS,
    'log.showSignature=false',
    ...filters.usersOnly.filter(word => word !== '-c'),
    ...keys.map(key => `${key}=${users.get(key) ?? (key.endsWith('.textconv') ? 'cat' : '')}`),
    // A submodule has settings of its own.
    ...['diff.ignoreSubmodules=dirty', 'diff.submodule=short', 'status.submoduleSummary=false'],
    ...submoduleKeys.map(key => `${key}=dirty`),
  ]
}

/** The keys by which a repository has Git look for changes in its submodules. It may list them in any of these places. */
async function submodulesToLookInto(folder: string): Promise<string[]> {
  const wayUp = await runGit(folder, 'rev-parse', '--show-cdup').catch(() => '')
  const file = join(folder, wayUp.replace(/\n$/, ''), '.gitmodules')
  const places = [[], ['--file', file], ['--blob', ':.gitmodules'], ['--blob', 'HEAD:.gitmodules']]
  const lists = places.map(place =>
    // It also fails when there are none.
    runGit(folder, 'config', ...place, '-z', '--name-only', '--get-regexp', LOOKED_INTO).catch(() => ''),
  )
  return [...new Set((await Promise.all(lists)).flatMap(recordsOf))]
}

function quotedForGit(setting: string): string {
  return `'${setting.replaceAll("'", "'\\''")}'`
}
