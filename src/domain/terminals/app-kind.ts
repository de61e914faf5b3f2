/** The programs that a tab shows by an icon of their own. */
const APP_KINDS = [
  'claude',
  'codex',
  'agy',
  'pi',
  'opencode',
  'gemini',
  'aider',
  'cursor-agent',
  'docker',
  'lazydocker',
  'k9s',
  'kubectl',
  'lazygit',
  'tig',
  'neovim',
  'vim',
  'helix',
  'nano',
  'emacs',
  'btop',
  'htop',
  'top',
  'yazi',
  'ranger',
  'mc',
  'npm',
  'pnpm',
  'yarn',
  'bun',
  'vite',
  'next',
  'astro',
  'psql',
  'mysql',
  'redis',
  'sqlite',
] as const

export type AppKind = (typeof APP_KINDS)[number]

const OTHER_NAMES: Record<string, AppKind> = {
  nvim: 'neovim',
  vi: 'vim',
  view: 'vim',
  vimdiff: 'vim',
  hx: 'helix',
  emacsclient: 'emacs',
  'npm-cli': 'npm',
  npx: 'npm',
  'npx-cli': 'npm',
  bunx: 'bun',
  mariadb: 'mysql',
  'redis-cli': 'redis',
  sqlite3: 'sqlite',
}

const INTERPRETERS = /^(node|nodejs|quilfen-runtime|deno|python[\d.]*|ruby|perl|sh|bash)$/

/** They show another terminal, or may do so on another machine. */
const TERMINAL_SHOWERS = /^(tmux|screen|zellij|ssh|mosh-client|podman)$/

/** `words` are the program and its arguments. Other programs without an icon are a "shell", like the shell itself. */
export function appKindOf(words: readonly string[]): AppKind | 'terminal' | 'shell' {
  const name = programName(words)
  const known = OTHER_NAMES[name] ?? name
  return APP_KINDS.find(kind => kind === known) ?? (TERMINAL_SHOWERS.test(name) ? 'terminal' : 'shell')
}

/** Whether a shell's line may stand on the whole screen that the program has taken. */
export function mayShowShell(appKind: string): boolean {
  return ['terminal', 'docker', 'kubectl'].includes(appKind)
}

/** For a script, its own name and not its interpreter's. */
export function programName(words: readonly string[]): string {
  const program = nameOf(words[0] ?? '')
  const script = INTERPRETERS.test(program) ? words.slice(1).find(word => !word.startsWith('-')) : undefined
  return script === undefined ? program : nameOf(script)
}

/** Some programs put their arguments or a whole title into the place of their name. */
function nameOf(word: string): string {
  const path = word.split(' ')[0]!
  return path.slice(path.lastIndexOf('/') + 1).replace(/\.([cm]?js|py|exe)$/, '')
}
