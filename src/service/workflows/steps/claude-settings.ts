import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { parseJson } from '../../../domain/parse-json'
import { isPlainRecord } from '../../../domain/plain-record'
import { arrayValue } from '../../state/value-readers'

type Settings = Record<string, unknown>

/**
 * What the user has set for Claude Code, in general and for the folder, without the permissions that concern commands and
 * files: those are for work that the user watches, and a step would get them on top of its own.
 */
export async function claudeSettings(userFolder: string, folder: string): Promise<Settings> {
  const own = join(folder, '.claude')
  const paths = [userFolder, own].map(place => join(place, 'settings.json'))
  const read = async (path: string) => parseJson(await readFile(path, 'utf8').catch(() => ''))
  const found = await Promise.all([...paths, join(own, 'settings.local.json')].map(read))
  const { permissions, sandbox: _, ...settings } = found.filter(isPlainRecord).reduce(combine, {})
  const { allow, deny, ask } = isPlainRecord(permissions) ? permissions : {}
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
