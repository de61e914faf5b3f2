import type { ValueKind } from './references'

/** Stands for a reference in the text of a word. */
export const REFERENCE = '\0'
/** A file with the output of a command. */
export const OUTPUT_FILE = '<('

/** What a word is to a program that runs texts, and what the next one is then. */
const FOLLOWED_BY = {
  program: 'data',
  file: 'data',
  unknown: 'data',
  /** The script comes from the standard input. */
  input: 'input',
  data: 'data',
  database: 'script',
  script: 'more',
  more: 'more',
  user: 'user',
  host: 'file',
} as const

interface Interpreter {
  name: RegExp
  /** The next word is a script, or a file with one. */
  script: RegExp
  /** The next word belongs to the option. */
  other: RegExp
  /** In place of the script or its file, where that is not as usual. */
  input?: RegExp
  /** What its first word is, unless an option has said so. Only behind a "user" may further options come. */
  first: keyof typeof FOLLOWED_BY
  /** What a value has to be between this beginning and rest of a script. Elsewhere there can be none. */
  kindBetween?: (beginning: string, rest: string) => ValueKind | undefined
}

const STANDARD_INPUT = /^(?:-|\/dev\/stdin)$/
const NONE = /^$/

const INTERPRETERS: Interpreter[] = [
  {
    name: /^(?:ba|da|z|k|mk|a|c|tc|fi|pw)?sh$/,
    script: /^-\w*c\w*$|^--?[cC]ommand$/,
    other: /^[-+]\w*[oO]$|^--(?:rcfile|init-file)$/,
    input: /^(?:-\w*s|\/dev\/stdin)$/,
    first: 'file',
  },
  { name: /^(?:i?python|pypy)[\d.]*$/, script: /^-\w*c$/, other: /^-[WX]$/, first: 'file' },
  {
    name: /^(?:node(?:js)?|bun|deno|tsx)$/,
    script: /^(?:-p?e|-pe?|--eval|--print|eval)$/,
    other: /^(?:-[rC]|--(?:require|import|loader|conditions|env-file))$/,
    first: 'file',
  },
  { name: /^(?:perl|ruby|lua|osascript|Rscript)$/, script: /^-\w*[eE]$/, other: /^-[ICr]$/, first: 'file' },
  { name: /^php$/, script: /^-[rRBE]$/, other: /^-[cdz]$/, first: 'file' },
  { name: /^[gmn]?awk$/, script: /^(?:-[efE]|--(?:source|file))$/, other: /^-[vF]$/, first: 'script' },
  // That of GNU runs commands.
  {
    name: /^g?sed$/,
    script: /^(?:-\w*[ef]|--(?:expression|file))$/,
    other: /^-l$/,
    first: 'script',
    kindBetween: kindInSed,
  },
  // Without a command it runs what it reads.
  {
    name: /^ssh$/,
    script: NONE,
    other: /^-[BbcDEeFIiJLlmOopQRSWw]$/,
    input: /\b(?:ba|da|k|z)?sh(?: -\w+)*$/,
    first: 'host',
  },
  { name: /^(?:su|runuser|flock|script)$/, script: /^-\w*c$|^--command$/, other: /^-[gGsw]$/, first: 'user' },
  // Those of databases run commands, too.
  { name: /^sqlite3$/, script: /^--?cmd$/, other: /^--?(?:separator|nullvalue|init)$/, first: 'database' },
  {
    name: /^(?:psql|mysql|mariadb)$/,
    script: /^-\w*[ce]$|^--(?:command|execute)$/,
    other: NONE,
    first: 'user',
  },
  {
    name: /^(?:env|nice|nohup|setsid|sudo|doas|xargs|busybox)$/,
    script: /^-S$/,
    other: NONE,
    first: 'program',
  },
  { name: /^npx$/, script: /^(?:-c|--call)$/, other: /^(?:-p|--package)$/, first: 'program' },
]

/** Such as "$SHELL". */
const UNKNOWN: Interpreter = { name: /\$/, script: /^-\w*[ce]$/, other: NONE, first: 'unknown' }

/** What of a command is a script, or a part of one. Other programs start interpreters, too. */
export interface RunTexts {
  /** The places of such words, with what a value can be in them. */
  places: Map<number, Interpreter['kindBetween']>
  /** Also what the command reads. */
  isInputRun: boolean
}

export function findRunTexts(texts: readonly string[]): RunTexts {
  const found: RunTexts = { places: new Map(), isInputRun: /^(?:source|\.)$/.test(texts[0] ?? '') }
  const known = new Set<string>()
  for (const [start, program] of texts.entries()) {
    const interpreter = interpreterNamed(program, start === 0)
    if (!interpreter) continue
    const { script, other, input = STANDARD_INPUT, first } = interpreter
    let next: keyof typeof FOLLOWED_BY = first
    let at = start + 1
    for (; at < texts.length && next !== 'data' && next !== 'input'; at++) {
      const text = texts[at]!
      const state = `${interpreter.name} ${next} ${at}`
      if (known.has(state)) {
        // Another one of its kind has led here, and all further words are the same for both.
        next = 'data'
        break
      }
      known.add(state)
      if (isRunAs(next, text, interpreter, start === 0)) found.places.set(at, interpreter.kindBetween)
      if (/file|script/.test(next) && input.test(text)) next = 'input'
      else if (script.test(text)) next = 'script'
      else if (other.test(text)) at++
      // An empty word belongs to an option, such as "-i" of a Mac's sed.
      else if (/^[^-+]/.test(text)) next = FOLLOWED_BY[next]
    }
    // So does an interpreter without a script.
    if (/file|input|script|database|user|host/.test(next)) found.isInputRun = true
  }
  return found
}

function isRunAs(
  next: keyof typeof FOLLOWED_BY,
  text: string,
  { script, other }: Interpreter,
  isFirst: boolean,
): boolean {
  const option = /^--[\w-]+|^[-+].?/.exec(text)?.[0]
  if (option) {
    const isUnknown = next === 'file' && (isFirst || option.includes(REFERENCE))
    return script.test(option) || (isUnknown && !other.test(option))
  }
  // As the first word it would choose what is run, or be an option that does.
  const isChosen = text.startsWith(REFERENCE) || text.startsWith(OUTPUT_FILE)
  return next === 'script' || (/file|program/.test(next) && isFirst && isChosen)
}

function interpreterNamed(program: string, isFirst: boolean): Interpreter | undefined {
  const name = program.slice(program.lastIndexOf('/') + 1)
  return (
    INTERPRETERS.find(known => known.name.test(name)) ??
    (isFirst && UNKNOWN.name.test(name) ? UNKNOWN : undefined)
  )
}

const SED_ADDRESS = String.raw`(?:\d+|\$|/(?:\\.|[^\\/])+/)`
/** Up to a place in the text that "s" puts in. */
const SED_REPLACEMENT = new RegExp(
  String.raw`(?:^|[;{\n])\s*(?:${SED_ADDRESS}(?:,${SED_ADDRESS})?\s*)?s([^\w\s\\.-])(?:\\.|(?!\1)[^\\])*\1(?:\\.|(?!\1)[^\\])*$`,
  's',
)

function kindInSed(beginning: string, rest: string): ValueKind | undefined {
  if (SED_REPLACEMENT.test(beginning)) return 'replacement'
  return /^(?:\d+,)?$/.test(beginning) && /^[a-z,]/.test(rest) ? 'number' : undefined
}
