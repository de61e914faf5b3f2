import { findRunTexts, OUTPUT_FILE, REFERENCE, type RunTexts } from './interpreters'
import { optionsOf, type ProgramOptions, withOption } from './program-options'
import type { Placement } from './references'

/** bash expands a "copy" twice, and so runs what is in its value. */
export type Target = 'file' | 'copy' | 'input'

interface Word {
  /** Without quotes. */
  text: string
  /** As much of it as says what the rest is. */
  beginning: string
  /** Where a redirection leads, or the text that it gives the command to read. */
  target: Target | undefined
}

export interface AssignedPlacement extends Placement {
  /** Gets the value. */
  variable?: string
  /** The variable's value begins with it. */
  isBeginning?: boolean
  /** Get what a command makes of it. */
  outputVariables?: string[]
}

interface Part {
  word: Word
  /** The beginning of its word, as far as that stands before it. */
  before: string
}

const LONGEST_BEGINNING = 100

/** Stands for a quotation mark in the text of a word, and for the end of a variable's name. */
export const QUOTE = '\x01'
/** Stands before the name of a variable whose value the shell puts there. */
export const VARIABLE = '$\x02'
const MARKS = /[\x01\x02]/g
const VARIABLES = /\$\x02(\w+|[@*])/g

/** Before the command's own name. */
const LEADING_WORDS =
  /^(?:if|then|elif|else|while|until|do|time|coproc|!|-|\{|\}|begin|and|or|not|command|builtin|exec|noglob|nocorrect)$/
const IN_SUBSCRIPT = /^[A-Za-z_]\w*\[[^\]]*$/
const ASSIGNMENT = /^([A-Za-z_]\w*)(?:\[[^\]\0]+\])?\+?=/

/** A shell runs what these are given, or takes it for names, in which it may run commands. */
const EVALUATING =
  /^(?:eval|trap|source|\.|alias|abbr|bind|complete|sched|vared|integer|float|nameref|unset|read|mapfile|readarray|getopts|compgen|argparse|repeat|function)$/
const READING_FILE = /^(?:source|\.)$/
const CALCULATING = /^(?:let|exit|return|shift|break|continue)$/
const DECLARING = /^(?:declare|typeset|local|export|readonly)$/
const NUMERIC_TEST = /^-(?:eq|ne|lt|le|gt|ge)$/
const OPTION_OF_NAME = /^-[vR]$/

const STARTS_PROGRAMS = /^(?:env|nice|nohup|setsid|sudo|doas|xargs|timeout)$/

const EVALUATED_VARIABLE =
  /^(?:S?RANDOM|SECONDS|LINENO|OPTIND|PS\d|PROMPT_COMMAND|BASH_ENV|ENV|GIT_\w*(?:SSH|COMMAND|EDITOR|PAGER|DIFF|ASKPASS)|RSYNC_RSH|EDITOR|VISUAL|PAGER|LESSOPEN|NODE_OPTIONS|PERL5OPT|functions|\w*aliases)(?:\[[^\]\0]+\])?\+?=/

/** The words of one command, which decide what may become of the references in them. */
export class ShellCommand {
  /** The word that is being read. */
  word: Word | undefined
  /** The word that says what is run. */
  name: Word | undefined
  /** Between "[[" and "]]" most operators are words. */
  isCondition = false
  private readonly words: Word[] = []
  private readonly references: (Part & { placement: Placement })[] = []
  private readonly inner: (Part & { placements: AssignedPlacement[] })[] = []
  private target: Target | undefined
  private knownRun: RunTexts | undefined

  add(text: string): void {
    const word = this.beginWord()
    word.text += text
    if (word.beginning.length < LONGEST_BEGINNING) word.beginning += text
  }

  addQuote(): void {
    this.add(QUOTE)
  }

  addReference(placement: Placement): void {
    const word = this.beginWord()
    this.references.push({ word, before: word.beginning, placement })
    this.add(REFERENCE)
  }

  /** The references in a command whose output becomes a part of the word. */
  addInner(placements: AssignedPlacement[]): void {
    const word = this.beginWord()
    if (placements.length > 0) this.inner.push({ word, before: word.beginning, placements })
  }

  beginWord(): Word {
    if (!this.word) {
      this.word = { text: '', beginning: '', target: this.target }
      this.target = undefined
      this.words.push(this.word)
    }
    return this.word
  }

  endWord(): void {
    const { word } = this
    this.word = undefined
    if (!word || word.target) return
    if (!LEADING_WORDS.test(word.text) && !ASSIGNMENT.test(word.text)) this.name ??= word
    if (word.text === '[[' && word === this.name) this.isCondition = true
    if (word.text === ']]') this.isCondition = false
  }

  /** The next word says where it leads, or is the text itself. */
  redirect(target: Target): void {
    // The number or the sign before it belongs to it.
    if (this.word && /^(?:\d+|&)$/.test(this.word.text)) {
      this.words.pop()
      this.word = undefined
    }
    this.endWord()
    if (!this.isCondition) this.target = target
  }

  /** Once all words are there. */
  get run(): RunTexts {
    this.knownRun ??= findRunTexts(this.texts())
    return this.knownRun
  }

  /** Of all references that can become values here. */
  placements(): AssignedPlacement[] {
    if (this.references.length + this.inner.length === 0) return []
    const useOf = this.uses()
    const placements = this.references.flatMap(({ placement, ...part }) => {
      const use = useOf(part)
      const isBeginning = part.before.replace(MARKS, '').replace(ASSIGNMENT, '') === ''
      return use ? [{ ...placement, ...use, isBeginning }] : []
    })
    const inner = this.inner.flatMap(({ placements, ...part }) => {
      const use = useOf(part)
      if (!use || this.run.places.has(this.given().indexOf(part.word))) return []
      const { kind, variable } = use
      return placements.map(placed => ({
        ...placed,
        ...(kind === 'plain' && { kind }),
        outputVariables: [...(placed.outputVariables ?? []), ...(variable ? [variable] : [])],
      }))
    })
    return [...placements, ...inner]
  }

  /** That it defines, behind the word "function". */
  get functionName(): string | undefined {
    const [own, name] = this.texts()
    return own === 'function' ? name : undefined
  }

  /** The texts with which a shell calculates. */
  calculations(): string[] {
    const [own, ...given] = this.texts()
    if (own === 'let') return given
    return own === '[[' ? given.filter((_, place) => isNumberInTest(given, place)) : []
  }

  /** What becomes of the variables in it: the same as of references in their places. */
  variableUses(): [variable: string, use: Use | undefined][] {
    const own = this.name?.text ?? ''
    // What these run or print is the author's choice, also by way of a variable.
    const chosen = own === 'printf' ? this.given()[1 + formatPlace(this.texts().slice(1))] : this.name
    const words = this.words.filter(word => word !== chosen && word.text.includes(VARIABLE))
    if (words.length === 0 || READING_FILE.test(own)) return []
    const useOf = this.uses()
    return words.flatMap(word =>
      Array.from(word.text.matchAll(VARIABLES), ({ index, 1: variable = '' }) => {
        const before = word.text.slice(0, Math.min(index, LONGEST_BEGINNING))
        const use = useOf({ word, before })
        return [variable, IN_SUBSCRIPT.test(before) ? {} : use]
      }),
    )
  }

  /** Says what becomes of a value, and nothing where it would be more than data. */
  private uses(): (part: Part) => Use | undefined {
    const texts = this.texts()
    const [own = '', ...given] = texts
    const places = new Map(this.given().map((word, place) => [word, place - 1]))
    const { run, started } = this
    const endOfOptions = given.indexOf('--')
    const formatted = own === 'printf' ? usesInFormat(given) : () => undefined

    return ({ word, before }) => {
      if (word.target === 'copy') return undefined
      if (word.target) {
        const isRead = word.target === 'input' || word.text.startsWith(OUTPUT_FILE)
        return isRead && run.isInputRun ? undefined : {}
      }
      const place = places.get(word) ?? -1
      // A reference in place of the program's name would decide what runs.
      if (place < 0) return word === this.name ? undefined : assignment(before)
      if (CALCULATING.test(own)) return { kind: 'number' }
      if (STARTS_PROGRAMS.test(own) && EVALUATED_VARIABLE.test(before)) return undefined
      if (EVALUATING.test(own) || isName(own, given, place)) return undefined
      const beginning = before.replace(MARKS, '')
      if (run.places.has(place + 1)) {
        const from = before.length + REFERENCE.length
        const rest = word.text.slice(from, from + LONGEST_BEGINNING).replace(MARKS, '')
        const kind = before.length < LONGEST_BEGINNING && run.places.get(place + 1)?.(beginning, rest)
        return kind ? { kind } : undefined
      }
      const variable = variableGiven(own, given, place)
      if (!variable) return undefined
      if (DECLARING.test(own)) return assignment(before)
      if (own === '[[' || own === '[' || own === 'test')
        return { kind: isNumberInTest(given, place) ? 'number' : 'text' }
      if (own === 'printf') return formatted(place)
      if (!started || place < started.place) return { variable }
      const { options } = started
      const usage = withOption(given[place - 1], beginning)
      if (options.running?.test(usage)) return undefined
      if (options.isPassedOn) return { kind: 'plain' }
      const canBeOption = beginning === '' && (endOfOptions < 0 || place < endOfOptions)
      return { kind: canBeOption && !options.text?.test(usage) ? 'operand' : 'text' }
    }
  }

  /** The program whose options matter, also behind one that starts it. */
  private get started(): { place: number; options: ProgramOptions } | undefined {
    const texts = this.texts()
    const place = texts.findIndex(optionsOf)
    const isStarted = place === 0 || (place > 0 && STARTS_PROGRAMS.test(texts[0]!))
    return isStarted ? { place, options: optionsOf(texts[place]!)! } : undefined
  }

  /** The command's name and what it is given. */
  private given(): Word[] {
    const from = this.name ? this.words.indexOf(this.name) : this.words.length
    return this.words.slice(from).filter(({ target }) => !target)
  }

  /** Without quotes. */
  private texts(): string[] {
    return this.given().map(({ text }) => text.replace(MARKS, ''))
  }
}

export type Use = Pick<AssignedPlacement, 'kind' | 'variable'>

function assignment(before: string): Use | undefined {
  const variable = ASSIGNMENT.exec(before)?.[1]
  return variable && !EVALUATED_VARIABLE.test(before) ? { variable } : undefined
}

/** That gets what stands in this place. For a function it is one of its arguments. */
function variableGiven(own: string, given: readonly string[], place: number): string | undefined {
  if (own === 'for' || own === 'select') return place > 1 ? given[0] : undefined
  if (own !== 'set') return `${own} ${place + 1}`
  const first = given.findIndex(text => !/^[-+](?!-$)/.test(text))
  if (first < 0 || place <= first) return undefined
  return given[first] === '--' ? `set ${place - first}` : given[first]
}

function isName(own: string, given: readonly string[], place: number): boolean {
  return /^(?:\[\[?|test|printf?)$/.test(own) && OPTION_OF_NAME.test(given[place - 1] ?? '')
}

function isNumberInTest(given: readonly string[], place: number): boolean {
  return [given[place - 1], given[place + 1]].some(word => word !== undefined && NUMERIC_TEST.test(word))
}

/** The name of a variable may stand before it. */
function formatPlace(given: readonly string[]): number {
  return given[0] === '-v' ? 2 : 0
}

/** zsh calculates with the value of a number. */
function usesInFormat(given: readonly string[]): (place: number) => Use | undefined {
  const first = formatPlace(given)
  const format = given[first] ?? ''
  const variable = first > 0 ? given[1] : undefined
  const conversions = [...format.replaceAll('%%', '').matchAll(/%([^a-zA-Z%]*)([a-zA-Z]?)/g)]
  const isUnclear =
    format.startsWith('-') || conversions.some(([whole, , kind]) => !kind || whole.includes('*'))
  return place => {
    if (place <= first || isUnclear) return undefined
    const [, , kind = 's'] = conversions[(place - first - 1) % conversions.length] ?? []
    return { kind: 'sbqc'.includes(kind) ? 'text' : 'number', ...(variable && { variable }) }
  }
}
