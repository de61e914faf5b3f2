import { existsSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { parseJson } from '../../../domain/parse-json'
import { fieldsOf, isPlainRecord } from '../../../domain/plain-record'
import { arrayValue } from '../../state/value-readers'

type Settings = Record<string, unknown>

/**
 * Holds Claude Code to the access that its other words name. What the user allows it elsewhere is for work that they watch,
 * and would come on top. Its restricted mode reads no settings and no instructions, so it is given those again.
 */
export async function claudeLimits(userFolder: string, folder: string, scratch: string) {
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
    // For the instructions in the folder.
    variables: { CLAUDE_CODE_ADDITIONAL_DIRECTORIES_CLAUDE_MD: '1' },
  }
}

/** What the user has set in general and for the folder, without the permissions that concern commands and files. */
async function harmlessSettings(userFolder: string, folder: string): Promise<Settings> {
  const own = join(folder, '.claude')
  const paths = [userFolder, own].map(place => join(place, 'settings.json'))
  const read = async (path: string) => parseJson(await readFile(path, 'utf8').catch(() => ''))
  const found = await Promise.all([...paths, join(own, 'settings.local.json')].map(read))
  const { permissions, sandbox: _, ...settings } = found.filter(isPlainRecord).reduce(combine, {})
  const { allow, deny, ask } = fieldsOf(permissions)
  const allowed = arrayValue(allow).filter(rule => /^(?:mcp__|Web)/.test(String(rule)))
  return { ...settings, permissions: { allow: allowed, deny, ask } }
}

/** As Claude Code combines its files. */
function combine(settings: Settings, more: Settings): Settings {
  const combined = { ...settings }
  for (const [name, value] of Object.entries(more)) {
    const former = combined[name]
    if (Array.isArray(former) && Array.isArray(value)) combined[name] = [...former, ...value]
    else combined[name] = isPlainRecord(former) && isPlainRecord(value) ? combine(former, value) : value
  }
  return combined
}
