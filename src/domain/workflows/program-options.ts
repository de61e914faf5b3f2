export interface ProgramOptions {
  /** What follows them is a command. */
  running?: RegExp
  /** What follows them is a text, which may begin like an option. */
  text?: RegExp
  /** All that they are given goes to another shell. */
  isPassedOn?: true
}

const SSH: ProgramOptions = { running: /^-o/ }

/** Of programs that run commands or write files where an option says so, or pass them on. */
const PROGRAMS: Record<string, ProgramOptions> = {
  git: {
    running: /^(?:-c (?!user\.)|-O|--(?:exec|extcmd|open-files-in-pager|upload-pack|receive-pack)\b)/,
    text: /^(?:-\w*m|-[SG]|--(?:message|grep|author)) /,
  },
  ssh: { ...SSH, isPassedOn: true },
  scp: SSH,
  sftp: SSH,
  rsync: { running: /^(?:-\w*e\b|--rsh\b|--rsync-path\b)/ },
  tar: {
    running:
      /^(?:-\w*[IF]\b|--(?:use-compress-program|to-command|checkpoint-action|[\w-]+-script|rmt-command|rsh-command)\b)/,
  },
  zip: { running: /^-TT/ },
  find: { running: /^-(?:exec|ok)(?:dir)? /, text: /^-i?(?:name|path|regex|wholename) / },
  rg: { running: /^--pre\b/, text: /^(?:-[er]|--(?:regexp|replace)) / },
  sort: { running: /^--compress-program\b/ },
  split: { running: /^--filter\b/ },
  curl: { text: /^(?:-\w*[dHFuA]|--(?:data[\w-]*|header|form|json|user)) / },
  wget: { text: /^--(?:post-data|header) / },
  tmux: { isPassedOn: true },
  watch: { isPassedOn: true },
}

export function optionsOf(program: string): ProgramOptions | undefined {
  const name = program.slice(program.lastIndexOf('/') + 1)
  return Object.hasOwn(PROGRAMS, name) ? PROGRAMS[name] : undefined
}

/** The beginning of a word behind the option before it, to which it may belong. */
export function withOption(previous = '', beginning: string): string {
  return /^-[\w-]+$/.test(previous) && !beginning.startsWith('-') ? `${previous} ${beginning}` : beginning
}
