import { OUTPUT_FILE } from './interpreters'
import { findReferences, type Placement, placeInComment } from './references'
import { type AssignedPlacement, QUOTE, ShellCommand, VARIABLE } from './shell-command'

interface HereDocument {
  command: ShellCommand
  end: string
  isIndented: boolean
  isQuoted: boolean
}

const MOST_LEVELS = 50

/** Every later assignment to such a variable is arithmetic, or goes to another one. */
const EVALUATED_DECLARATION =
  /\b(?:declare|typeset|local|export|readonly)\s+(?:[-+]\w+\s+)*[-+]\w*[iEFn]|\b(?:integer|float|nameref)\s/

/** Of arrays whose subscripts are texts. */
const KEYED_DECLARATION = /\s-(?=\w*A)\w+[ \t]+((?:\w+[ \t]+)*\w+)/g
/** As zsh has them, without brackets around both. */
const SUBSCRIPT = /\$\x02(\w+)\[([^\]]{0,200})/g
const EXPANSION = /^\$\{([!#]|\([^()]*\))?(\w+)(\[[^\]]*\])?(.*)\}$/s

/**
 * For sh, bash and zsh. A reference becomes a variable in double quotes, so nothing in its value is run, split or
 * expanded. Places where a shell would evaluate the variable are left out, and so is whatever this does not understand.
 */
export function placeInShell(script: string): Placement[] {
  const placed: AssignedPlacement[] = []
  const references = new Map(findReferences(script).map(found => [found.start, found]))
  /** The names of variables that stand for numbers somewhere. */
  const calculated = new Set<string>()
  /** Those in texts that are run. */
  const evaluated = new Set<string>()
  /** The variables whose values others get. */
  const copied = new Map<string, string[]>()
  const keyed = new Set(
    Array.from(script.matchAll(KEYED_DECLARATION), ([, names]) => names!.split(/\s+/)).flat(),
  )
  const hereDocuments: HereDocument[] = []
  let at = 0
  let depth = 0
  let isLost = EVALUATED_DECLARATION.test(script)

  const sees = (text: string) => script.startsWith(text, at)
  const isLineStart = () => at === 0 || script[at - 1] === '\n'
  const noteCalculation = (text: string) => {
    for (const [name] of text.matchAll(/[A-Za-z_]\w*/g)) calculated.add(name)
  }
  const noteSubscript = (name: string, subscript: string) => {
    if (!keyed.has(name)) noteCalculation(subscript)
  }
  /** "${!name}" takes the value for another name, and "${name:place}" calculates. */
  const noteExpansion = (text: string) => {
    const [, sign = '', name = '', subscript = '', rest = ''] = EXPANSION.exec(text) ?? []
    if ((sign === '!' && !subscript) || /^\(.*[eP]/.test(sign)) evaluated.add(name)
    noteSubscript(name, subscript)
    if (/^:[^-=?+]/.test(rest)) noteCalculation(rest)
  }
  const noteWord = (text: string) => {
    for (const [, name, subscript] of text.matchAll(SUBSCRIPT)) noteSubscript(name!, subscript!)
    const [, name, subscript] = /^([A-Za-z_]\w*)\[(.*)\]\+?=/s.exec(text) ?? []
    if (name) noteSubscript(name, subscript!)
  }
  const placedBy = (scan: () => void) => {
    const from = placed.length
    scan()
    return placed.splice(from)
  }
  const takeReference = (expression: (variable: string) => string): Placement => {
    const found = references.get(at)!
    at = found.end
    return {
      found,
      start: found.start,
      end: found.end,
      expression: value => expression(shellVariable(value)),
    }
  }

  const goDeeper = () => {
    if (++depth <= MOST_LEVELS) return
    isLost = true
    at = script.length
  }

  /** Up to the character that ends them, where they stand in a word or in brackets. */
  function scanCommands(end?: ')' | '`'): void {
    goDeeper()
    let command = new ShellCommand()

    const endWord = () => {
      if (command.word) noteWord(command.word.text)
      command.endWord()
      // The brackets in its patterns have no counterparts.
      if (end && command.name?.text === 'case') isLost = true
    }
    const endCommand = () => {
      endWord()
      if (!isLost) placed.push(...command.placements())
      command.calculations().forEach(noteCalculation)
      for (const [name, text] of command.assignments()) {
        const others = copied.get(name) ?? []
        for (const other of variablesIn(text)) others.push(other)
        copied.set(name, others)
      }
      for (const name of command.evaluations().flatMap(variablesIn)) evaluated.add(name)
      command = new ShellCommand()
    }
    const add = (text: string) => command.add(text)
    const expand = () => command.addInner(placedBy(() => skipExpansion(add)))

    const scanDoubleQuotes = () => {
      command.addQuote()
      at++
      while (at < script.length && !sees('"')) {
        if (references.has(at)) command.addReference(takeReference(variable => `\${${variable}}`))
        else if (sees('\\')) at += 2
        else if (sees("$'")) at++
        else if (sees('$') || sees('`')) expand()
        else add(script[at++]!)
      }
      at++
    }
    const scanSingleQuotes = () => {
      command.addQuote()
      at++
      while (at < script.length && !sees("'")) {
        if (references.has(at)) command.addReference(takeReference(variable => `'"\${${variable}}"'`))
        else add(script[at++]!)
      }
      at++
    }

    while (at < script.length) {
      const character = script[at]!
      if (references.has(at)) {
        command.addReference(takeReference(variable => `"\${${variable}}"`))
      } else if (character === end && !command.isCondition) {
        endCommand()
        at++
        depth--
        return
      } else if (character === '\\') {
        if (script[at + 1] !== '\n') add(script[at + 1] ?? '')
        at += 2
      } else if (character === "'") {
        scanSingleQuotes()
      } else if (character === '"') {
        scanDoubleQuotes()
      } else if (character === '$' || character === '`') {
        expand()
      } else if (character === ' ' || character === '\t') {
        endWord()
        at++
      } else if (character === '#' && !command.word) {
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
        add(OUTPUT_FILE)
        at += 2
        command.addInner(placedBy(() => scanCommands(')')))
      } else if (character === '<' || character === '>') {
        const [operator] = /^[<>][<>&|]*/.exec(script.slice(at, at + 3))!
        command.redirect(operator === '<<<' ? 'input' : operator.endsWith('&') ? 'copy' : 'file')
        at += operator.length
      } else if (sees('&>')) {
        add('&')
        at++
      } else if (command.isCondition && /[&|()]/.test(character)) {
        endWord()
        at++
      } else if (/[;&|)]/.test(character)) {
        endCommand()
        at++
      } else if (sees('((') && !command.word) {
        scanCalculation('(', ')')
      } else if (character === '(') {
        if (!command.word) {
          endCommand()
          at++
          // Its end is the same character as that of a command in a word.
          scanCommands(')')
        } else if (/^[A-Za-z_]\w*\+?=$/.test(command.word.text)) {
          scanList()
          endWord()
        } else {
          // A function, or a pattern.
          skipBrackets('(', ')')
          if (script.slice(at - 2, at) === '()') endCommand()
        }
      } else {
        add(character)
        at++
      }
    }
    endCommand()

    /** The values of an array. */
    function scanList(): void {
      at++
      while (at < script.length && !sees(')')) {
        if (references.has(at)) command.addReference(takeReference(variable => `"\${${variable}}"`))
        else if (sees('"')) scanDoubleQuotes()
        else if (sees("'")) scanSingleQuotes()
        else if (sees('$') || sees('`')) expand()
        else if (sees('[')) {
          const from = at
          skipBrackets('[', ']')
          noteSubscript(command.word!.text.replace(/\W.*/s, ''), script.slice(from, at))
        } else if (sees('#') && /\s/.test(script[at - 1]!)) skipComment()
        else at += sees('\\') ? 2 : 1
      }
      at++
    }
  }

  /** A comment may hold references, which mean nothing there. */
  function skipComment(): void {
    while (at < script.length && !sees('\n')) {
      const found = references.get(at)
      if (found) placed.push(placeInComment(found))
      at = found?.end ?? at + 1
    }
  }

  /** Adds a mark for it, and the name of a variable. */
  function skipExpansion(add: (text: string) => void): void {
    add(VARIABLE)
    if (sees('`')) {
      const end = script.indexOf('`', at + 1)
      at++
      // Backslashes mean something else in there.
      if (end < 0 || script.slice(at, end).includes('\\')) {
        while (at < script.length && !sees('`')) at += sees('\\') ? 2 : 1
        at++
      } else scanCommands('`')
    } else if (sees('$((')) {
      at++
      scanCalculation('(', ')')
    } else if (sees('$(')) {
      at += 2
      scanCommands(')')
    } else if (sees('${')) {
      const name = /\w*/y
      name.lastIndex = at + 2
      add(name.exec(script)![0] + QUOTE)
      const from = at++
      skipBrackets('{', '}')
      noteExpansion(script.slice(from, at))
    } else if (sees('$[')) {
      at++
      scanCalculation('[', ']')
    } else if (sees("$'")) {
      at += 2
      while (at < script.length && !sees("'")) at += sees('\\') ? 2 : 1
      at++
    } else {
      at++
    }
  }

  function scanCalculation(open: string, close: string): void {
    goDeeper()
    let text = ''
    let brackets = 0
    do {
      if (references.has(at)) {
        const placement = takeReference(variable => `\${${variable}}`)
        if (!isLost) placed.push({ ...placement, kind: 'number' })
      } else if (sees('$') || sees('`')) {
        // What a command in it prints is calculated with as well.
        placedBy(() => skipExpansion(name => (text += name)))
      } else if (sees('"') || sees("'")) {
        skipQuotes(script[at]!, false)
        at++
      } else {
        if (sees('\\')) at++
        else if (sees(open)) brackets++
        else if (sees(close)) brackets--
        text += script[at++]
      }
    } while (brackets > 0 && at < script.length)
    noteCalculation(text)
    depth--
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

  function scanHereDocument(document: HereDocument): void {
    const from = at
    const inside = placedBy(() => scanLines(document))
    if (!document.command.run.isInputRun) placed.push(...inside)
    else if (!document.isQuoted)
      for (const [, name] of script.slice(from, at).matchAll(/(?<!\\)\$\{?([A-Za-z_]\w*)/g))
        evaluated.add(name!)
  }

  function scanLines({ end, isIndented, isQuoted }: HereDocument): void {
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
      if (references.has(at) && !isQuoted) {
        const placement = takeReference(variable => `\${${variable}}`)
        if (!isLost) placed.push(placement)
      } else if (!isQuoted && (sees('$') || sees('`')) && !sees("$'")) {
        skipExpansion(() => {})
      } else {
        at += !isQuoted && sees('\\') ? 2 : 1
      }
    }
  }

  scanCommands()
  // Also those that are added on the way.
  for (const names of [calculated, evaluated])
    for (const name of names) for (const other of copied.get(name) ?? []) names.add(other)
  // A shell evaluates the values of variables, too, and runs the commands in their subscripts.
  return placed.flatMap(({ variable = '', outputVariable = '', ...placement }) => {
    if (evaluated.has(variable) || evaluated.has(outputVariable)) return []
    return calculated.has(variable) ? { ...placement, kind: 'number' } : placement
  })
}

function variablesIn(text: string): string[] {
  return Array.from(text.matchAll(/\$\x02(\w+)/g), ([, name]) => name!)
}

export function shellVariable(value: number): string {
  return `quillfen_value_${value}`
}
