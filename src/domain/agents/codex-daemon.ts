export const CODEX_NO_DAEMON_FLAG = '--no-daemon'

const CODEX_PROGRAM = /^(?:.*\/)?codex$/

/** A "custom" command starts something else than Codex itself, such as a wrapper. */
export function codexNoDaemonStatus(command: string): 'custom' | 'added' | 'missing' {
  const { words, codexAt } = readWords(command)
  if (codexAt === undefined) return 'custom'
  return words.includes(CODEX_NO_DAEMON_FLAG) ? 'added' : 'missing'
}

/**
 * Adds the option without which Codex runs in a background server of its own, where nobody can tell which pane a
 * session belongs to. Commands that start something else stay as they are.
 */
export function withCodexNoDaemon(command: string): string {
  const { words, codexAt } = readWords(command)
  if (codexAt === undefined || words.includes(CODEX_NO_DAEMON_FLAG)) return command.trim()
  return words.toSpliced(codexAt + 1, 0, CODEX_NO_DAEMON_FLAG).join(' ')
}

/** For a conversation that the background server holds: it stays locked for a Codex with the option. */
export function withoutCodexNoDaemon(command: string): string {
  return command.replace(new RegExp(`\\s+${CODEX_NO_DAEMON_FLAG}(?!\\S)`, 'g'), '')
}

/** Whether a process with this program and these arguments is the background server. */
export function isCodexDaemon([program = '', ...words]: readonly string[]): boolean {
  return CODEX_PROGRAM.test(program) && words.includes('app-server')
}

function readWords(command: string): { words: string[]; codexAt: number | undefined } {
  const words = command.trim().split(/\s+/)
  const programAt = words.findIndex(word => !/^[a-z_]\w*=/i.test(word))
  return { words, codexAt: CODEX_PROGRAM.test(words[programAt] ?? '') ? programAt : undefined }
}
