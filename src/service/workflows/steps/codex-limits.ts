import { existsSync } from 'node:fs'
import { realpath } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { startOfFile } from '../../files/regular-file'
import { guardedGit } from '../../git/guarded-git'
import type { LOOKING } from '../../git/run-git'

const INSTRUCTIONS = ['AGENTS.override.md', 'AGENTS.md']
/** So much Codex reads itself. */
const MOST_INSTRUCTIONS_BYTES = 32 * 1024

/** What `guardedGit` changes, as it is without that. */
const UNGUARDED: Record<keyof typeof LOOKING | 'GIT_CONFIG_PARAMETERS', string> = {
  GIT_CONFIG_PARAMETERS: '',
  GIT_OPTIONAL_LOCKS: '1',
  GIT_NO_LAZY_FETCH: '0',
  GIT_ALLOW_PROTOCOL: 'file:git:http:https:ssh',
  PYTHONSAFEPATH: '',
}

export async function codexLimits(folder: string) {
  const { words, instructions } = await withoutSettingsOf(folder)
  const restored = Object.entries(UNGUARDED).map(
    ([name, value]) => `shell_environment_policy.set.${name}="${value}"`,
  )
  return {
    words: [...words, ...restored.flatMap(setting => ['-c', setting])],
    // Codex itself looks at the repository, and does that outside of the sandbox that holds the agent's commands.
    variables: await guardedGit(folder),
    instructions,
  }
}

/**
 * Where the user trusts a folder, Codex takes the settings that lie there: servers that it starts, a way into the network,
 * variables that load a library into the program around its sandbox. Whoever may change a file there could write them, so
 * the folder counts as untrusted. Then Codex leaves out its instructions, too, which come with the prompt instead.
 */
async function withoutSettingsOf(folder: string) {
  const [home, ...folders] = await Promise.all([homedir(), folder].map(path => realpath(path)))
  while (folders.at(-1) !== '/') folders.push(dirname(folders.at(-1)!))
  const isSettled = (place: string) => place !== home && existsSync(join(place, '.codex/config.toml'))
  if (!folders.some(isSettled)) return { words: [], instructions: '' }

  const projects = folders.map(place => `${JSON.stringify(place)}={trust_level="untrusted"}`)
  const root = folders.findIndex(place => existsSync(join(place, '.git')))
  const texts = await Promise.all(folders.slice(0, Math.max(root, 0) + 1).map(instructionsIn))
  const instructions = texts.reverse().join('\n\n').trim()
  return {
    words: ['-c', `projects={${projects.join()}}`],
    instructions:
      instructions &&
      `\n\n# AGENTS.md instructions for ${folders[0]}\n\n<INSTRUCTIONS>\n${instructions}\n</INSTRUCTIONS>`,
  }
}

async function instructionsIn(folder: string): Promise<string> {
  const path = INSTRUCTIONS.map(name => join(folder, name)).find(file => existsSync(file))
  return path ? startOfFile(path, MOST_INSTRUCTIONS_BYTES) : ''
}
