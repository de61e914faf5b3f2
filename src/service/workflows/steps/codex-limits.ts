import { existsSync } from 'node:fs'
import { realpath } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { startOfFile } from '../../files/regular-file'

const INSTRUCTIONS = ['AGENTS.override.md', 'AGENTS.md']
/** So much Codex reads itself. */
const MOST_INSTRUCTIONS_BYTES = 32 * 1024

/**
 * Codex itself looks at the repository, outside of the sandbox that holds the agent's commands, and these may change what Git
 * would run there. With settings that cannot be read, Git does nothing.
 */
const UNREADABLE = { GIT_CONFIG_PARAMETERS: 'none' }

export async function codexLimits(folder: string) {
  const { words, instructions } = await withoutSettingsOf(folder)
  return {
    words: [...words, '-c', 'shell_environment_policy.set.GIT_CONFIG_PARAMETERS=""'],
    variables: UNREADABLE,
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
