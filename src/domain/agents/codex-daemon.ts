export const CODEX_NO_DAEMON_FLAG = '--no-daemon'

/**
 * Adds the option without which Codex runs in a background server of its own, where nobody can tell which pane a
 * session belongs to. Commands that start something else, such as a wrapper, stay as they are.
 */
export function withCodexNoDaemon(command: string): string {
  const words = command.trim().split(/\s+/)
  const program = words.findIndex(word => !/^[a-z_]\w*=/i.test(word))
  const isCodex = /^(?:.*\/)?codex$/.test(words[program] ?? '')
  return isCodex && !words.includes(CODEX_NO_DAEMON_FLAG)
    ? words.toSpliced(program + 1, 0, CODEX_NO_DAEMON_FLAG).join(' ')
    : command.trim()
}
