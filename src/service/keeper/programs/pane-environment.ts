/*
 * Builds the environment of a program in a pane: the inherited variables without those of other
 * terminals, then the pane's own, then fallbacks for the locale and the path.
 */
import { join } from 'node:path'

/** What other terminals tell their programs would be wrong here. */
const OF_OTHER_TERMINALS =
  /^(TMUX|TMUX_PANE|STY|WINDOW|WINDOWID|TERMCAP|COLUMNS|LINES|TERM_PROGRAM|TERM_PROGRAM_VERSION|VTE_VERSION)$/

/** `paneKey` proves that a program runs in the pane. */
export function paneEnvironment(
  inherited: Record<string, string>,
  paneId: string,
  paneKey: string,
): Record<string, string> {
  const kept = Object.entries(inherited).filter(([name]) => !OF_OTHER_TERMINALS.test(name))
  const environment: Record<string, string> = {
    ...Object.fromEntries(kept),
    TERM: 'xterm-256color',
    COLORTERM: 'truecolor',
    QUILFEN_PANE_ID: paneId,
    QUILFEN_PANE_KEY: paneKey,
  }
  // An empty value counts as unset here.
  if (!environment.LC_ALL && !environment.LC_CTYPE && !environment.LANG) {
    environment.LANG = process.platform === 'darwin' ? 'en_US.UTF-8' : 'C.UTF-8'
  }
  const { HOME, PATH } = environment
  // Whole entries are compared, so `/home/a/.local/bin2` does not count. Added last, the folder
  // overrides no program found earlier.
  if (HOME && PATH && !PATH.split(':').includes(join(HOME, '.local/bin'))) {
    environment.PATH = `${PATH}:${join(HOME, '.local/bin')}`
  }
  return environment
}
