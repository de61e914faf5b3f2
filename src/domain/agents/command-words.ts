export interface CommandWords {
  /** What assignments before the program add to its environment. */
  variables: Record<string, string>
  /** Empty when the command names none. */
  program: string
}

const WORD = /(?:'[^']*'|"(?:\\.|[^"\\])*"|\\.|[^\s'"\\])+/g
const PIECE = /'([^']*)'|"((?:\\.|[^"\\])*)"|\\(.)|([^'"\\]+)/g

/** Reads the start of a command as a shell does, with quotes, "~" and variables, but runs nothing of it. */
export function readCommand(
  command: string,
  environment: Readonly<Record<string, string | undefined>>,
): CommandWords {
  const expand = (text: string) =>
    text.replace(
      /\\([$"\\`])|\$(\w+)|\$\{(\w+)\}/g,
      (_, escaped, name, braced) => escaped ?? environment[name ?? braced] ?? '',
    )
  const meaningOf = (word: string) =>
    word
      .replace(/^~(?=\/|$)/, '"$HOME"')
      .replace(PIECE, (_, single, double, escaped, plain) => single ?? escaped ?? expand(double ?? plain))

  const variables: Record<string, string> = {}
  for (const word of command.match(WORD) ?? []) {
    const [, name, value = ''] = /^([a-z_]\w*)=(.*)/is.exec(word) ?? []
    if (!name) return { variables, program: meaningOf(word) }
    variables[name] = meaningOf(value)
  }
  return { variables, program: '' }
}
