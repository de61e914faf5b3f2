/*
 * Turns the words of a command line into a call of one of the `OPERATIONS`, and writes the help
 * from the same table. `readCommand` finds the name; `readCall` then has `parse` part options from
 * placed words, converts each word by the type of its parameter and lets `faultIn` judge the
 * result. Words are rearranged before parseArgs sees them, so that texts with a leading dash
 * survive. Wrong input ends as an Error whose sentence shows the right form or points to the help.
 */
import { parseArgs } from 'node:util'
import { errorMessage } from '../../domain/error-message'
import { parseJson } from '../../domain/parse-json'
import { withAbsolutePaths } from './absolute-paths'
import { faultIn, isOperation, OPERATIONS, type OperationName, type Parameter } from './operations'
import type { OperationCall } from './tool-messages'

/** Throws a sentence for words that make no command. */
export function readCommand(words: string[]): OperationCall | 'help' {
  const [verb, first] = words
  if (verb === undefined || verb === 'help' || [verb, first].some(isHelpOption)) return 'help'
  // The name of two words is tried first: "pane list" is found whole, while "notify Done" is no
  // operation and falls back to "notify". The number of words in the name then tells how many to
  // cut off.
  const name = [`${verb} ${first}`, verb].find(isOperation)
  if (!name) throw new Error(`There is no command "${groupOf(verb, first)}": see quilfen --help.`)
  return readCall(name, words.slice(name.split(' ').length))
}

export function helpText(): string {
  const commands = Object.keys(OPERATIONS)
    .filter(isOperation)
    .map(name => [`  quilfen ${formOf(name)}`, ...explain(name)].join('\n'))
  return `quilfen lets agents, scripts and people in a terminal talk to Quillfen Terminal.

Usage:
${commands.join('\n\n')}

  quilfen mcp
      Offers all of this to an agent, as an MCP server on its standard streams.

Examples:
  make test; quilfen notify "Tests ended" "Status **$?**"
  pane=$(quilfen pane split); quilfen pane type $pane 'npm test' --key enter
  quilfen pane wait $pane && quilfen pane read $pane --lines 40
  quilfen browser overview; quilfen browser click --ref k3f:e12

An option without a value is switched off by "--no-" before its name.
Every terminal of Quillfen has QUILFEN_PANE_ID and the secret QUILFEN_PANE_KEY. Without them, as in a
cron job, only notify works. A failure is one sentence on standard error, with status 1.`
}

function readCall(name: OperationName, args: string[]): OperationCall {
  const takes = parametersOf(name)
  const options = Object.fromEntries(
    takes.map(([key, { type }]) => [
      key,
      { type: type === 'switch' ? ('boolean' as const) : ('string' as const), multiple: type === 'paths' },
    ]),
  )
  const places = takes.filter(([, { place }]) => place !== 'option')
  const { values, positionals } = parse(args, options)
  if (positionals.length > places.length) throw misused(name, 'with quotes around several words')
  const given: Record<string, unknown> = { ...values }
  // Words fill the places in the order of `takes`, and win over an option of the same name.
  for (const [index, word] of positionals.entries()) given[places[index]![0]] = word
  const read = Object.fromEntries(
    takes.flatMap(([key, { type, place }]) => {
      const word = given[key]
      // An empty text can be meant, but not an empty place.
      const isLeftOut = word === '' && !(type === 'text' && place === 'option')
      if (word === undefined || isLeftOut) return []
      return [[key, readWord(word, type)]]
    }),
  )
  // Runs after the conversion, so that "abc" for a number arrives as NaN and is refused here. The
  // sentence loses its capital and its full stop, since `misused` puts it after a colon and adds
  // its own.
  const fault = faultIn(name, read)
  if (fault) throw misused(name, fault.replace(/^T(.*)\.$/, 't$1'))
  return { verb: name, given: read } as OperationCall
}

function readWord(word: unknown, type: Parameter['type']): unknown {
  switch (type) {
    case 'number':
    case 'measure':
      return Number(word)
    case 'record':
      return parseJson(word as string) ?? word
    default:
      return withAbsolutePaths(type, word)
  }
}

type OptionTypes = Record<string, { type: 'string' | 'boolean'; multiple: boolean }>

function parse(args: string[], options: OptionTypes) {
  try {
    return parseArgs({
      args: withDashedTexts(args, options),
      options,
      allowPositionals: true,
      allowNegative: true,
    })
  } catch (error) {
    throw new Error(`${errorMessage(error).split('.')[0]}: see quilfen --help.`)
  }
}

/** Texts may begin with a line, as those in a list do, and would be taken for options. */
function withDashedTexts(args: string[], options: OptionTypes): string[] {
  // A known option after one that lacks its value is not swallowed as that value: in "--text --x
  // 5", "--text" stays bare and parseArgs reports it.
  const isKnown = (word: string) => Object.hasOwn(options, /^--(?:no-)?(\w+)/.exec(word)?.[1] ?? '')
  const named: string[] = []
  const texts: string[] = []
  for (const [index, word] of args.entries()) {
    const [, taking = ''] = /^--(\w+)$/.exec(named.at(-1) ?? '') ?? []
    // Joins the value to its option, as in "--text=- first item", because parseArgs refuses a
    // separate value that begins with a dash. The joined word no longer matches the pattern above,
    // so the next word is not added to it.
    if (options[taking]?.type === 'string' && !isKnown(word)) named.push(`${named.pop()}=${word}`)
    else if (word === '--') return [...named, word, ...texts, ...args.slice(index + 1)]
    else if (/^--?[a-z][\w-]*(?:=|$)/i.test(word)) named.push(word)
    else texts.push(word)
  }
  // Placed words go behind "--", where parseArgs reads nothing as an option.
  return [...named, '--', ...texts]
}

function misused(name: OperationName, hint: string): Error {
  return new Error(`Write quilfen ${formOf(name)}: ${hint}.`)
}

function parametersOf(name: OperationName): [string, Parameter][] {
  return Object.entries(OPERATIONS[name].takes)
}

const SHOWN_TYPES: Partial<Record<string, string>> = { paths: 'path', measure: 'number' }

/** Such as "pane type <pane> [text] [--key enter|escape]". */
function formOf(name: OperationName): string {
  const forms = parametersOf(name).map(([key, { type, place }]) => {
    if (place === 'first') return `<${key}>`
    if (place === 'optional') return `[${key}]`
    if (type === 'switch') return `[--${key}]`
    return `[--${key} ${typeof type === 'object' ? type.join('|') : (SHOWN_TYPES[type] ?? type)}]`
  })
  return [name, ...forms].join(' ')
}

function explain(name: OperationName): string[] {
  const parameters = parametersOf(name).map(([key, { about }]) => `${key}: ${about}`)
  return [OPERATIONS[name].about, ...parameters].flatMap(text => wrap(text, 100).map(line => `      ${line}`))
}

/** Keeps the lines of the text, and their indents. */
function wrap(text: string, columns: number): string[] {
  // Breaks at the last space that fits: with 5 columns "aa bb cc" gives "aa bb" and " cc", whose
  // space is then trimmed. The first piece keeps its indent.
  const pieces = new RegExp(`.{1,${columns}}(?= |$)`, 'g')
  return text
    .split('\n')
    .flatMap(line => line.match(pieces)!.map((piece, index) => (index === 0 ? piece : piece.trim())))
}

/** A group of commands needs a second word. */
function groupOf(verb: string, first: string | undefined): string {
  // With "pane fly" the message names both words, with "fly pane" just "fly".
  const isGroup = first !== undefined && Object.keys(OPERATIONS).some(name => name.startsWith(`${verb} `))
  return isGroup ? `${verb} ${first}` : verb
}

function isHelpOption(word: string | undefined): boolean {
  return word === '--help' || word === '-h'
}
