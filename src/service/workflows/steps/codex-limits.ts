import { existsSync } from 'node:fs'
import { realpath } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { parseJson } from '../../../domain/parse-json'
import { fieldsOf } from '../../../domain/plain-record'
import type { StepAttempt } from './step-attempt'

/** The name of our own server, which the step needs. */
const OWN_SERVER = 'quilfen'

/**
 * Where the user trusts a folder, Codex starts the servers that its settings name, outside of any sandbox, and whoever may
 * change a file there could name one. They are switched off one by one: without that trust, Codex would not read the
 * folder's instructions either.
 */
export async function codexLimits(path: string, variables: Record<string, string>, attempt: StepAttempt) {
  const folders = [await realpath(attempt.folder)]
  while (folders.at(-1) !== '/') folders.push(dirname(folders.at(-1)!))
  const isSettled = (folder: string) => folder !== homedir() && existsSync(join(folder, '.codex/config.toml'))
  if (!folders.some(isSettled)) return []

  const projects = folders.map(folder => `${JSON.stringify(folder)}={trust_level="untrusted"}`)
  const distrust = ['-c', `projects={${projects.join()}}`]
  const serversWith = async (words: string[]) => {
    const printed: Buffer[] = []
    await attempt.run([path, ...words, 'mcp', 'list', '--json'], variables, '', (output, stream) => {
      if (stream === 'output') printed.push(output)
    })
    return parseJson(String(Buffer.concat(printed)))
  }
  const [all, own] = await Promise.all([[], distrust].map(serversWith))
  if (!Array.isArray(all) || !Array.isArray(own)) return distrust
  const names = all
    .filter(server => !own.some(known => isDeepStrictEqual(known, server)))
    .map(server => String(fieldsOf(server).name))
  // Ours would get the rest of what the folder says about it.
  if (names.includes(OWN_SERVER)) return distrust
  return ['-c', `mcp_servers={${names.map(name => `${JSON.stringify(name)}={enabled=false}`).join()}}`]
}
