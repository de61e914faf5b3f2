import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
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
  writeShellFiles(shellFiles)
  switch (basename(program)) {
    case 'bash':
      return { arguments: ['--init-file', join(shellFiles, BASH_FILE)], environment }
    case 'zsh': {
      const changed: Record<string, string> = { ...environment, ZDOTDIR: shellFiles }
      if (environment.ZDOTDIR !== undefined) changed.QUILFEN_ZDOTDIR = environment.ZDOTDIR
      return { arguments: ['-l'], environment: changed }
    }
    case 'fish': {
      const read = `source ${shellArgument(join(shellFiles, FISH_FILE))}`
      return { arguments: ['-l', '--init-command', read], environment }
    }
    // There the option does nothing, and earlier versions end at it.
    case 'elvish':
      return { arguments: [], environment }
    default:
      return { arguments: ['-l'], environment }
  }
}

/** For each shell anew: somebody may have removed the folder. */
function writeShellFiles(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  for (const [name, text] of [
    [BASH_FILE, bashStart],
    [FISH_FILE, fishStart],
    [ZSH_FILE, zshStart],
  ] as const) {
    const path = join(folder, name)
    // On a full disk the text would be gone, and with it every terminal in which somebody could make room.
    if (!existsSync(path) || readFileSync(path, 'utf8') !== text) writeFileSync(path, text, { mode: 0o600 })
  }
}
