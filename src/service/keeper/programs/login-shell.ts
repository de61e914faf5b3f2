import { basename, join } from 'node:path'
import { shellArgument } from '../../../domain/terminals/shell-argument'
import type { PtyCommand } from './pty'
import keepFile from './shell-files/keep-file.bash?raw'
import bashStart from './shell-files/start.bash?raw'
import fishStart from './shell-files/start.fish?raw'
import zshStart from './shell-files/zshenv.zsh?raw'

/**
 * How a login shell starts that marks its prompts and commands for `hearShellMarks`. Shells other than zsh, bash
 * and fish start as they are and mark nothing.
 */
export function startLoginShell(
  program: string,
  environment: Record<string, string>,
  shellFiles: string,
): Pick<PtyCommand, 'preparation' | 'words'> {
  const reading = (path: string, text: string, ...words: string[]) => ({
    preparation: keepFile,
    words: [path, text, program, ...words],
  })
  switch (basename(program)) {
    case 'bash': {
      const path = join(shellFiles, 'start.bash')
      return reading(path, bashStart, program, '--init-file', path)
    }
    case 'zsh': {
      const variables = [`ZDOTDIR=${shellFiles}`]
      if (environment.ZDOTDIR !== undefined) variables.push(`QUILFEN_ZDOTDIR=${environment.ZDOTDIR}`)
      // The first file that zsh looks for in ZDOTDIR.
      const path = join(shellFiles, '.zshenv')
      return reading(path, zshStart, '/usr/bin/env', ...variables, program, '-l')
    }
    case 'fish': {
      const path = join(shellFiles, 'start.fish')
      return reading(path, fishStart, program, '-l', '--init-command', `source ${shellArgument(path)}`)
    }
    // There the option does nothing, and earlier versions end at it.
    case 'elvish':
      return { words: [program] }
    default:
      return { words: [program, '-l'] }
  }
}
