import { type FoundReference, findReferences } from './references'

/** Where a reference may stand, with what stands there instead. */
export interface Placement {
  found: FoundReference
  /** More than the reference itself where its quotes go too. */
  start: number
  end: number
  /** Reads the value of that number. */
  expression(value: number): string
}

interface Word {
  /** Without quotes. */
  text: string
  /** Where a redirection leads, or the text that it gives the command to read. */
  target: 'file' | 'input' | undefined
}

interface Command {
  words: Word[]
  /** The word that says what is run. */
  name?: Word
  /** Between "[[" and "]]" most operators are words. */
  isCondition: boolean
  references: { word: Word; before: string; placement: Placement }[]
}

interface HereDocument {
  command: Command
  end: string
  isIndented: boolean
  isQuoted: boolean
}

const MOST_LEVELS = 50

/** These stand for themselves in the text of a word. */
const REFERENCE = '\0'
const QUOTE = '\x01'

/** Before the command's own name. */
const LEADING_WORDS =
  /^(?:if|then|elif|else|while|until|do|time|coproc|!|\{|\}|command|builtin|exec|noglob|nocorrect)$/
const ASSIGNMENT = /^[A-Za-z_]\w*\+?=/

/** A shell runs what these are given, or takes it for arithmetic or for names, in which it runs commands. */
const EVALUATING =
  /^(?:eval|trap|source|\.|alias|let|integer|float|nameref|unset|read|mapfile|readarray|getopts|compgen|exit|return|shift|break|continue|repeat|function)$/
const DECLARING = /^(?:declare|typeset|local|export|readonly)$/
const NUMERIC_TEST = /^-(?:eq|ne|lt|le|gt|ge|v|R)$/

/** What a word is to a program that runs texts, and what the next one is then. */
const FOLLOWED_BY = {
  file: 'data',
  unknown: 'data',
  data: 'data',
  script: 'more',
  more: 'more',
  user: 'user',
} as const

interface Interpreter {
  name: RegExp
  /** The next word is a script, or a file with one. */
  script: RegExp
  /** The next word belongs to the option. */
  other: RegExp
  /** What its first word is, unless an option has said so. Only behind a "user" may further options come. */
  first: keyof typeof FOLLOWED_BY
}

const INTERPRETERS: Interpreter[] = [
  {
    name: /^(?:ba|da|z|k|mk|a|c|tc|fi|pw)?sh$/,
    script: /^-\w*c\w*$|^--?[cC]ommand$/,
    other: /^[-+]\w*[oO]$|^--(?:rcfile|init-file)$/,
    first: 'file',
  },
  { name: /^python[\d.]*$/, script: /^-\w*c$/, other: /^-[WX]$/, first: 'file' },
  {
    name: /^(?:node(?:js)?|bun)$/,
    script: /^(?:-p?e|-pe?|--eval|--print)$/,
    other: /^(?:-[rC]|--(?:require|import|loader|conditions|env-file))$/,
    first: 'file',
  },
  { name: /^(?:perl|ruby|lua|osascript|Rscript)$/, script: /^-\w*[eE]$/, other: /^-[ICr]$/, first: 'file' },
  { name: /^php$/, script: /^-[rRBE]$/, other: /^-[cdz]$/, first: 'file' },
  { name: /^[gmn]?awk$/, script: /^(?:-[efE]|--(?:source|file))$/, other: /^-[vF]$/, first: 'script' },
  // That of GNU runs commands.
  { name: /^g?sed$/, script: /^(?:-\w*[ef]|--(?:expression|file))$/, other: /^-l$/, first: 'script' },
  { name: /^(?:su|runuser|flock|script)$/, script: /^-\w*c$|^--command$/, other: /^-[gGsw]$/, first: 'user' },
]

/** Such as "$SHELL". */
const UNKNOWN: Interpreter = { name: /\$/, script: /^-\w*[ce]$/, other: /^$/, first: 'unknown' }

const EVALUATED_VARIABLE = /^(?:S?RANDOM|SECONDS|LINENO|OPTIND|PS\d|PROMPT_COMMAND|BASH_ENV|ENV)\+?=/

/** Every later assignment to such a variable is arithmetic, or goes to another one. */
const EVALUATED_DECLARATION =
  /\b(?:declare|typeset|local|export|readonly)\s+(?:[-+]\w+\s+)*[-+]\w*[iEFn]|\b(?:integer|float|nameref)\s/

/**
 * For sh, bash and zsh. A reference becomes a variable in double quotes, so nothing in its value is run, split or
 * expanded. Places where a shell would evaluate the variable are left out, and so is whatever this does not understand.
 */
export function placeInShell(script: string): Placement[] {
  const placed: Placement[] = []
  const references = new Map(findReferences(script).map(found => [found.start, found]))
  const hereDocuments: HereDocument[] = []
  let at = 0
  let depth = 0
  let isLost = EVALUATED_DECLARATION.test(script)

  const sees = (text: string) => script.startsWith(text, at)
  const isLineStart = () => at === 0 || script[at - 1] === '\n'

  function scanCommands(isNested: boolean): void {
    if (++depth > MOST_LEVELS) {
      isLost = true
      at = script.length
    }
    let command = newCommand()
    let word: Word | undefined
    let target: Word['target']

    const openWord = (): Word => {
      if (!word) {
        word = { text: '', target }
        target = undefined
        command.words.push(word)
      }
      return word
    }
    const endWord = () => {
      if (word && !word.target) {
        const { text } = word
        if (!LEADING_WORDS.test(text) && !ASSIGNMENT.test(text)) command.name ??= word
        if (text === '[[' && word === command.name) command.isCondition = true
        if (text === ']]') command.isCondition = false
        // The brackets in its patterns have no counterparts.
        if (text === 'case' && word === command.name && isNested) isLost = true
      }
      word = undefined
    }
    const endCommand = () => {
      endWord()
      target = undefined
      if (!isLost)
        placed.push(...command.references.filter(isHarmless(command)).map(({ placement }) => placement))
      command = newCommand()
    }
    const add = (text: string) => {
      openWord().text += text
    }
    const take = (expression: (variable: string) => string) => {
      const found = references.get(at)!
      const into = openWord()
      command.references.push({
        word: into,
        before: into.text,
        placement: {
          found,
          start: at,
          end: found.end,
          expression: value => expression(shellVariable(value)),
        },
      })
      into.text += REFERENCE
      at = found.end
    }

    const scanDoubleQuotes = () => {
      add(QUOTE)
      at++
      while (at < script.length && !sees('"')) {
        if (references.has(at)) take(variable => `\${${variable}}`)
        else if (sees('\\')) at += 2
        else if (sees("$'")) at++
        else if (sees('$') || sees('`')) skipExpansion(add)
        else add(script[at++]!)
      }
      at++
    }
    const scanSingleQuotes = () => {
      add(QUOTE)
      at++
      while (at < script.length && !sees("'")) {
        if (references.has(at)) take(variable => `'"\${${variable}}"'`)
        else add(script[at++]!)
      }
      at++
    }

    while (at < script.length) {
      const character = script[at]!
      if (references.has(at)) {
        take(variable => `"\${${variable}}"`)
      } else if (character === '\\') {
        if (script[at + 1] !== '\n') add(script[at + 1] ?? '')
        at += 2
      } else if (character === "'") {
        scanSingleQuotes()
      } else if (character === '"') {
        scanDoubleQuotes()
      } else if (character === '$' || character === '`') {
        skipExpansion(add)
      } else if (character === ' ' || character === '\t') {
        endWord()
        at++
      } else if (character === '#' && !word) {
        skipComment()
      } else if (character === '\n') {
        if (command.isCondition) endWord()
        else endCommand()
        at++
        for (const document of hereDocuments.splice(0)) scanHereDocument(document)
      } else if (sees('<<') && !sees('<<<')) {
        endWord()
        hereDocuments.push({ command, ...readHereDocument() })
      } else if (sees('<(') || sees('>(')) {
        openWord()
        at += 2
        scanCommands(true)
      } else if (character === '<' || character === '>') {
        // The number or the sign before it belongs to it.
        if (word && /^(?:\d+|&)$/.test(word.text)) {
          command.words.pop()
          word = undefined
        }
        endWord()
        if (!command.isCondition) target = sees('<<<') ? 'input' : 'file'
        at++
        while (sees('<') || sees('>') || sees('&') || sees('|')) at++
      } else if (sees('&>')) {
        add('&')
        at++
      } else if (command.isCondition && /[&|()]/.test(character)) {
        endWord()
        at++
      } else if (character === ';' || character === '&' || character === '|') {
        endCommand()
        at++
      } else if (character === ')') {
        endCommand()
        at++
        if (isNested) {
          depth--
          return
        }
      } else if (sees('((') && !word) {
        skipBrackets('(', ')')
      } else if (character === '(') {
        if (word && !/^[A-Za-z_]\w*\+?=$/.test(word.text)) {
          // A function, or a pattern.
          skipBrackets('(', ')')
          if (script.slice(at - 2, at) === '()') endCommand()
        } else if (word) {
          scanList()
          endWord()
        } else {
          endCommand()
          at++
          // Its end is the same character as that of a command in a word.
          scanCommands(true)
        }
      } else {
        add(character)
        at++
      }
    }
    endCommand()

    /** The values of an array. */
    function scanList(): void {
      const list = openWord()
      at++
      while (at < script.length && !sees(')')) {
        list.text = 'a='
        if (references.has(at)) take(variable => `"\${${variable}}"`)
        else if (sees('"')) scanDoubleQuotes()
        else if (sees("'")) scanSingleQuotes()
        else if (sees('$') || sees('`')) skipExpansion(() => {})
        else if (sees('[')) skipBrackets('[', ']')
        else if (sees('#') && /\s/.test(script[at - 1]!)) skipComment()
        else at += sees('\\') ? 2 : 1
      }
      at++
    }
  }

  /** A comment may hold references, which mean nothing there. */
  function skipComment(): void {
    while (at < script.length && !sees('\n')) {
      const found = references.get(at)
      if (found)
        placed.push({ found, start: at, end: found.end, expression: () => found.text.replaceAll('\n', ' ') })
      at = found?.end ?? at + 1
    }
  }

  function skipExpansion(add: (text: string) => void): void {
    add('$')
    if (sees('`')) {
      at++
      while (at < script.length && !sees('`')) at += sees('\\') ? 2 : 1
      at++
    } else if (sees('$((')) {
      at++
      skipBrackets('(', ')')
    } else if (sees('$(')) {
      at += 2
      scanCommands(true)
    } else if (sees('${')) {
      at++
      skipBrackets('{', '}')
    } else if (sees('$[')) {
      at++
      skipBrackets('[', ']')
    } else if (sees("$'")) {
      at += 2
      while (at < script.length && !sees("'")) at += sees('\\') ? 2 : 1
      at++
    } else {
      at++
    }
  }

  /** With all that is in them. */
  function skipBrackets(open: string, close: string): void {
    let depth = 0
    do {
      if (sees('\\')) at++
      else if (sees(open)) depth++
      else if (sees(close)) depth--
      else if (sees('"') || sees("'")) skipQuotes(script[at]!, open === '{')
      at++
    } while (depth > 0 && at < script.length)
  }

  function skipQuotes(quote: string, isExpansion: boolean): void {
    // Whether it quotes there depends on what stands around the expansion.
    if (isExpansion && quote === "'") isLost = true
    at++
    while (at < script.length && !sees(quote)) at += sees('\\') && quote === '"' ? 2 : 1
  }

  function readHereDocument(): Omit<HereDocument, 'command'> {
    const [whole, dash, end] = /^<<(-?)[ \t]*((?:\\.|'[^']*'|"[^"]*"|[^\s;&|<>()'"\\])+)/.exec(
      script.slice(at),
    ) ?? ['<<', '', '']
    if (!end) isLost = true
    at += whole.length
    return { end: end!.replace(/['"\\]/g, ''), isIndented: dash === '-', isQuoted: /['"\\]/.test(end!) }
  }

  function scanHereDocument({ command, end, isIndented, isQuoted }: HereDocument): void {
    const isScript = runsItsInput(textsOf(command))
    while (at < script.length) {
      if (isLineStart()) {
        const line = /.*/y
        line.lastIndex = at
        const text = line.exec(script)![0]
        if ((isIndented ? text.replace(/^\t+/, '') : text) === end) {
          at += text.length + 1
          return
        }
      }
      const found = references.get(at)
      if (found && !isQuoted) {
        if (!isLost && !isScript)
          placed.push({
            found,
            start: at,
            end: found.end,
            expression: value => `\${${shellVariable(value)}}`,
          })
        at = found.end
      } else if (!isQuoted && (sees('$') || sees('`')) && !sees("$'")) {
        skipExpansion(() => {})
      } else {
        at += !isQuoted && sees('\\') ? 2 : 1
      }
    }
  }

  scanCommands(false)
  return placed
}

export function shellVariable(value: number): string {
  return `quillfen_value_${value}`
}

function newCommand(): Command {
  return { words: [], references: [], isCondition: false }
}

function isHarmless(command: Command) {
  const { words, name } = command
  const given = name ? words.slice(words.indexOf(name) + 1).filter(({ target }) => !target) : []
  const places = new Map(given.map((word, place) => [word, place]))
  const [own = '', ...texts] = textsOf(command)
  const isNumeric = texts.some(text => NUMERIC_TEST.test(text))

  return ({ word, before }: Command['references'][number]): boolean => {
    if (word.target) return word.target === 'file' || !runsItsInput([own, ...texts])
    const place = places.get(word)
    // A reference in place of the program's name would decide what runs.
    if (place === undefined) return word !== name && isPlainAssignment(before)
    if (own === 'for' || own === 'select') return place > 1
    if (EVALUATING.test(own) || isRun([own, ...texts], place + 1)) return false
    if (DECLARING.test(own)) return isPlainAssignment(before)
    if (own === '[[' || own === '[' || own === 'test') return !isNumeric
    if (own === 'printf') return place > 0 && hasOnlyTexts(texts)
    return true
  }
}

/** The command's name and what it is given, without quotes. */
function textsOf({ words, name }: Command): string[] {
  const own = name ? words.slice(words.indexOf(name)).filter(({ target }) => !target) : []
  return own.map(({ text }) => text.replaceAll(QUOTE, ''))
}

/** Whether the text at this place is a script, or a part of one. Other programs start interpreters, too. */
function isRun(texts: readonly string[], place: number): boolean {
  const text = texts[place]!
  return texts.slice(0, place).some((program, at) => {
    const interpreter = interpreterNamed(program, at === 0)
    if (!interpreter) return false
    const { script, other } = interpreter
    const next = nextWord(interpreter, texts.slice(at + 1, place))
    if (next === 'data') return false
    const option = text.slice(0, 2)
    if (/^[-+]/.test(text)) return script.test(option) || (next === 'file' && !other.test(option))
    // As the first word it would choose what is run, or be an option that does.
    return next === 'script' || (next === 'file' && at === 0 && text.startsWith(REFERENCE))
  })
}

/** So does an interpreter without a script. */
function runsItsInput(texts: readonly string[]): boolean {
  return texts.some((program, at) => {
    const interpreter = interpreterNamed(program, at === 0)
    const given = texts.slice(at + 1)
    return interpreter && (given.includes('-s') || /file|user/.test(nextWord(interpreter, given)))
  })
}

function interpreterNamed(program: string, isFirst: boolean): Interpreter | undefined {
  const name = program.slice(program.lastIndexOf('/') + 1)
  return (
    INTERPRETERS.find(known => known.name.test(name)) ??
    (isFirst && UNKNOWN.name.test(name) ? UNKNOWN : undefined)
  )
}

/** What another word would be to an interpreter that has been given these. */
function nextWord({ script, other, first }: Interpreter, given: readonly string[]): Interpreter['first'] {
  let next = first
  for (let at = 0; at < given.length && next !== 'data'; at++) {
    const word = given[at]!
    if (script.test(word)) next = 'script'
    else if (other.test(word)) {
      at++
      if (at === given.length) return 'data'
    } else if (!/^[-+]/.test(word)) next = FOLLOWED_BY[next]
  }
  return next
}

function isPlainAssignment(before: string): boolean {
  return ASSIGNMENT.test(before) && !EVALUATED_VARIABLE.test(before)
}

/** zsh takes the value of a number for arithmetic. */
function hasOnlyTexts([format = '']: string[]): boolean {
  const kinds = [...format.replaceAll('%%', '').matchAll(/%[^a-zA-Z]*([a-zA-Z]?)/g)]
  return (
    !format.startsWith('-') && kinds.every(([whole, kind]) => 'sbq'.includes(kind!) && !whole.includes('*'))
  )
}
