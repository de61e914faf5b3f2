import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { shellArgument } from '../../../domain/terminals/shell-argument'
import bashStart from './shell-files/start.bash?raw'
import fishStart from './shell-files/start.fish?raw'
import zshStart from './shell-files/zshenv.zsh?raw'

const BASH_FILE = 'start.bash'
const FISH_FILE = 'start.fish'
/** The first file that zsh looks for in ZDOTDIR. */
const ZSH_FILE = '.zshenv'

/**
 * How a login shell starts that marks its prompts and commands for `hearShellMarks`. Shells other than zsh, bash
 * and fish start as they are and mark nothing.
 */
export function startLoginShell(
  program: string,
  environment: Record<string, string>,
  shellFiles: string,
): { arguments: string[]; environment: Record<string, string> } {
  switch (basename(program)) {
    case 'bash':
      return {
        arguments: ['--init-file', writeShellFile(shellFiles, BASH_FILE, bashStart)],
        environment,
      }
    case 'zsh': {
      writeShellFile(shellFiles, ZSH_FILE, zshStart)
      const changed: Record<string, string> = { ...environment, ZDOTDIR: shellFiles }
      if (environment.ZDOTDIR !== undefined) changed.QUILFEN_ZDOTDIR = environment.ZDOTDIR
      return { arguments: ['-l'], environment: changed }
    }
    case 'fish': {
      const read = `source ${shellArgument(writeShellFile(shellFiles, FISH_FILE, fishStart))}`
      return { arguments: ['-l', '--init-command', read], environment }
    }
    // There the option does nothing, and earlier versions end at it.
    case 'elvish':
      return { arguments: [], environment }
    default:
      return { arguments: ['-l'], environment }
  }
}

/**
 * For each shell anew: somebody may have removed the folder. All terminals wait for this, so on a slow disk it has to be a
 * single look.
 */
function writeShellFile(folder: string, name: string, text: string): string {
  const path = join(folder, name)
  // On a full disk the text would be gone, and with it every terminal in which somebody could make room.
  if (textOf(path) !== text) {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    writeFileSync(path, text, { mode: 0o600 })
  }
  return path
}

function textOf(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8')
  } catch {
    return undefined
  }
}
