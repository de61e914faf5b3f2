import { existsSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { parseJson } from '../../../domain/parse-json'
import { fieldsOf } from '../../../domain/plain-record'
import { startOfFile } from '../../files/regular-file'
import { guardedGit } from '../../git/guarded-git'
import { arrayValue } from '../../state/value-readers'

type Settings = Record<string, unknown>

/** Far more than anybody writes. */
const MOST_SETTINGS_BYTES = 1024 * 1024

/**
 * Holds Claude Code to the access that its other words name. What the user allows it elsewhere is for work that they watch,
 * and would come on top. Its restricted mode reads no settings and no instructions, so it is given those again.
 */
export async function claudeLimits(
  userFolder: string,
  folder: string,
  scratch: string,
  access: 'read-only' | 'workspace-write',
) {
  const settings = join(scratch, 'settings.json')
  await writeFile(settings, JSON.stringify(await harmlessSettings(userFolder, folder)), { mode: 0o600 })
  const instructions = join(userFolder, 'CLAUDE.md')
  return {
    words: [
      '--restricted',
      `--settings=${settings}`,
      `--add-dir=${folder}`,
      ...(existsSync(instructions) ? [`--append-system-prompt-file=${instructions}`] : []),
    ],
    variables: {
      ...(await guardedGit(folder, access)),
      // For the instructions in the folder.
      CLAUDE_CODE_ADDITIONAL_DIRECTORIES_CLAUDE_MD: '1',
    },
  }
}

/**
 * What the user has set in general, without the permissions that concern commands and files. The folder may be anybody's,
 * and its settings name programs: it can only forbid something.
 */
async function harmlessSettings(userFolder: string, folder: string): Promise<Settings> {
  const own = join(folder, '.claude')
  const places = [userFolder, own].map(place => join(place, 'settings.json'))
  const [general = {}, ...ofFolder] = await Promise.all(
    [...places, join(own, 'settings.local.json')].map(async path =>
      fieldsOf(parseJson(await startOfFile(path, MOST_SETTINGS_BYTES))),
    ),
  )
  const { permissions, sandbox: _, ...settings } = general
  const rules = [permissions, ...ofFolder.map(found => found.permissions)].map(fieldsOf)
  const allowed = arrayValue(rules[0]!.allow).filter(rule => /^(?:mcp__|Web)/.test(String(rule)))
  const deny = rules.flatMap(found => arrayValue(found.deny))
  const ask = rules.flatMap(found => arrayValue(found.ask))
  return { ...settings, permissions: { allow: allowed, deny, ask } }
}
