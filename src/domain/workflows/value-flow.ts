import type { Placement } from './references'
import type { AssignedPlacement, ShellCommand } from './shell-command'

/** Of arrays whose subscripts are texts. */
const KEYED_DECLARATION = /\s-(?=\w*A)\w+[ \t]+((?:\w+[ \t]+)*\w+)/g
/** As zsh has them, without brackets around both. */
const SUBSCRIPT = /\$\x02(\w+)\[([^\]]{0,200})/g
const EXPANSION = /^\$\{([!#]|\([^()]*\))?(\w+|[@*])(\[[^\]]*\])?(.*)\}$/s

/** The arguments of a function. */
const ALL = /^(?:[@*]|argv)$/

/** What a value has to be, the strictest first. Nothing will do where it would run. */
const DEMANDS = ['nothing', 'number', 'word', 'plain', 'operand'] as const

/**
 * Where the variables of a script lead. A value that one of them has is the same value, and is used like a reference in
 * its place. What a program makes of it is another one.
 */
export class ValueFlow {
  private readonly demanded = new Map(DEMANDS.map(demand => [demand, new Set<string>()]))
  /** The variables whose values others get. */
  private readonly copied = new Map<string, string[]>()
  private readonly keyed: Set<string>
  /** The function that is being read. "$1" is a variable of its own there. */
  private functionName = ''

  constructor(script: string) {
    this.keyed = new Set(
      Array.from(script.matchAll(KEYED_DECLARATION), ([, names]) => names!.split(/\s+/)).flat(),
    )
  }

  enterFunction(name: string): void {
    this.functionName = name
  }

  noteCommand(command: ShellCommand): void {
    if (command.functionName) this.enterFunction(command.functionName)
    for (const text of command.calculations()) this.noteCalculation(text)
    for (const [name, use] of command.variableUses()) {
      if (use?.variable) this.copy(name, use.variable)
      const kind = use ? (use.kind ?? 'text') : 'nothing'
      // Of all arguments together, nobody knows which can be an option.
      if (kind === 'text' || (kind === 'operand' && ALL.test(name))) continue
      this.demand(kind === 'replacement' ? 'word' : kind, name)
    }
  }

  noteCalculation(text: string): void {
    for (const [name] of text.matchAll(/[A-Za-z_]\w*|(?<=\$\x02?)[1-9@*]/g)) this.demand('number', name)
  }

  noteEvaluation(name: string): void {
    this.demand('nothing', name)
  }

  /** "${!name}" takes the value for another name, and "${name:place}" calculates. */
  noteExpansion(text: string): void {
    const [, sign = '', name = '', subscript = '', rest = ''] = EXPANSION.exec(text) ?? []
    if ((sign === '!' && !subscript) || /^\(.*[eP]/.test(sign)) this.noteEvaluation(name)
    this.noteSubscript(name, subscript)
    if (/^:[^-=?+]/.test(rest)) this.noteCalculation(rest)
  }

  noteWord(text: string): void {
    for (const [, name, subscript] of text.matchAll(SUBSCRIPT)) this.noteSubscript(name!, subscript!)
    const [, name, subscript] = /^([A-Za-z_]\w*)\[(.*)\]\+?=/s.exec(text) ?? []
    if (name) this.noteSubscript(name, subscript!)
  }

  noteSubscript(name: string, subscript: string): void {
    if (!this.keyed.has(name)) this.noteCalculation(subscript)
  }

  /** Without the values that would run, once all commands are known. */
  sift(placed: AssignedPlacement[]): Placement[] {
    // Also those that are added on the way.
    for (const names of this.demanded.values())
      for (const name of names) for (const other of this.copied.get(name) ?? []) names.add(other)
    const demandOn = (name: string) => DEMANDS.find(each => this.demanded.get(each)!.has(name))
    return placed.flatMap(({ variable = '', isBeginning, outputVariables = [], ...placement }) => {
      const demand = demandOn(variable)
      const isRun = outputVariables.some(name => /nothing|word/.test(demandOn(name) ?? ''))
      if (demand === 'nothing' || isRun) return []
      return demand && (isBeginning || demand !== 'operand') ? { ...placement, kind: demand } : placement
    })
  }

  private copy(from: string, to: string): void {
    const others = this.copied.get(to) ?? []
    others.push(...this.variablesNamed(from))
    this.copied.set(to, others)
  }

  private demand(demand: (typeof DEMANDS)[number], name: string): void {
    for (const variable of this.variablesNamed(name)) this.demanded.get(demand)!.add(variable)
  }

  /** A function has its arguments as variables of its own. */
  private variablesNamed(name: string): string[] {
    const places = ALL.test(name) ? '123456789' : /^[1-9]$/.test(name) ? name : ''
    if (!places) return [name]
    return [...places].flatMap(place => [`${this.functionName} ${place}`, `set ${place}`])
  }
}
