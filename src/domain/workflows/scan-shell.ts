/*
 * Reads a shell script with one shared position and turns its references into placements of
 * variables. Commands are read word by word into a ShellCommand, and the scan calls itself for
 * brackets and substitutions; expansions, calculations and here-documents move the same position
 * on. Nested scans append to one list, from which the outer command can cut their share and judge
 * it. Once isLost is set, only references in comments are still added, while those of commands
 * that ended earlier stay. The ValueFlow collects how variables are used and sifts the list at the
 * very end.
 */
import { OUTPUT_FILE } from './interpreters'
import { findReferences, type Placement, placeInComment } from './references'
import { type AssignedPlacement, QUOTE, ShellCommand, VARIABLE } from './shell-command'
import { ValueFlow } from './value-flow'

interface HereDocument {
  /**
   * Kept because words after the "<<" still belong to it, and only all of them tell whether its
   * input is run.
   */
  command: ShellCommand
  end: string
  isIndented: boolean
  /**
   * Any quote or backslash in the end mark turns off expansion in the text, so no variable could
   * take effect there.
   */
  isQuoted: boolean
}

const MOST_LEVELS = 50

/** Every later assignment to such a variable is arithmetic, or goes to another one. */
const EVALUATED_DECLARATION =
  /\b(?:declare|typeset|local|export|readonly)\s+(?:[-+]\w+\s+)*[-+]\w*[iEFn]|\b(?:integer|float|nameref)\s/

/**
 * For sh, bash and zsh. A reference becomes a variable in double quotes, so nothing in its value is run, split or
 * expanded. Places where a shell would evaluate the variable are left out, and so is whatever this does not understand.
 */
export function placeInShell(script: string): Placement[] {
  const placed: AssignedPlacement[] = []
  const references = new Map(findReferences(script).map(found => [found.start, found]))
  const flow = new ValueFlow(script)
  const hereDocuments: HereDocument[] = []
  let at = 0
  let depth = 0
  let isLost = EVALUATED_DECLARATION.test(script)

  const sees = (text: string) => script.startsWith(text, at)
  const isLineStart = () => at === 0 || script[at - 1] === '\n'
  // Takes out only what the scan has added; the caller attaches it to a word, puts it back or
  // drops it.
  const placedBy = (scan: () => void) => {
    const from = placed.length
    scan()
    return placed.splice(from)
  }
  // Call it only where a reference starts. The braces in the expressions keep letters that follow
  // out of the variable's name.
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
    // Ends the loops on all levels, since each of them stops at the end of the script.
    at = script.length
  }

  /** Up to the character that ends them, where they stand in a word or in brackets. */
  function scanCommands(end?: ')' | '`'): void {
    goDeeper()
    let command = new ShellCommand()

    const endWord = () => {
      const { word } = command
      // Has to come before command.endWord(), which lets go of the word.
      if (word) flow.noteWord(word.text)
      command.endWord()
      // The brackets in its patterns have no counterparts.
      if (end && command.name?.text === 'case') isLost = true
      // In "function f {" the brace ends the definition. The flow then enters "f", and the next
      // word can be the name of the body's first command.
      if (word?.text === '{' && command.name?.text === 'function') endCommand()
    }
    const endCommand = () => {
      endWord()
      if (!isLost) placed.push(...command.placements())
      flow.noteCommand(command)
      command = new ShellCommand()
    }
    const add = (text: string) => command.add(text)
    const expand = () => command.addInner(placedBy(() => skipExpansion(add)))

    const scanDoubleQuotes = () => {
      command.addQuote()
      at++
      // Between double quotes "$'" is just a dollar sign and an apostrophe. Read as an expansion,
      // it would swallow everything up to the next apostrophe.
      while (at < script.length && !sees('"')) {
        if (references.has(at)) command.addReference(takeReference(variable => `\${${variable}}`))
        else if (sees('\\')) at += 2
        else if (sees("$'")) at++
        else if (sees('$') || sees('`')) expand()
        else add(script[at++]!)
      }
      command.addQuote()
      at++
    }
    const scanSingleQuotes = () => {
      command.addQuote()
      at++
      while (at < script.length && !sees("'")) {
        // Leaves the single quotes, expands in double quotes and opens them again:
        // '"${quillfen_value_0}"'.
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
        // The last command needs no separator before the closing character, so its placements are
        // added here, before the caller cuts them from the list.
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
        endWord()
        if (!command.isCondition) endCommand()
        at++
        // Their texts start after this line break, in the order of their marks: for "cat <<A <<B"
        // first that of A, then that of B.
        for (const document of hereDocuments.splice(0)) scanHereDocument(document)
      } else if (sees('<<') && !sees('<<<')) {
        endWord()
        hereDocuments.push({ command, ...readHereDocument() })
      } else if (sees('<(') || sees('>(')) {
        // Stands for the file name that the shell puts there. By it the command can tell that a
        // redirected file holds another command's output.
        add(OUTPUT_FILE)
        at += 2
        command.addInner(placedBy(() => scanCommands(')')))
      } else if (character === '<' || character === '>') {
        const [operator] = /^[<>][<>&|]*/.exec(script.slice(at, at + 3))!
        // In "2>&1" the operator is ">&", so the 1 is a copy; ">>" leads to a file.
        command.redirect(operator === '<<<' ? 'input' : operator.endsWith('&') ? 'copy' : 'file')
        at += operator.length
      } else if (sees('&>')) {
        add('&')
        at++
      } else if (command.isCondition && /[&|()]/.test(character)) {
        endWord()
        // The word may have been the end of it.
        if (command.isCondition) at++
      } else if (/[;&|)]/.test(character)) {
        // The second character of "&&" or "||" ends an empty command, which adds nothing.
        endCommand()
        at++
      } else if (sees('((') && !command.word) {
        scanCalculation('(', ')')
      } else if (sees('()') && !command.word?.text.endsWith('=')) {
        endWord()
        // From here "$1" is noted as an argument of this function and not of the script.
        if (command.name) flow.enterFunction(command.name.text)
        endCommand()
        at += 2
      } else if (character === '(') {
        if (!command.word) {
          endCommand()
          at++
          // Its end is the same character as that of a command in a word.
          scanCommands(')')
        } else if (/^[A-Za-z_]\w*\+?=$/.test(command.word.text)) {
          // The whole list stays one word: in "files=(a b)" the spaces do not end it, so a
          // reference anywhere in it counts as assigned to "files".
          scanList()
          endWord()
        } else {
          // A pattern.
          skipBrackets('(', ')')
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
          // For "m=([k]=v)" this notes "[k]" as a subscript of "m", which is a calculation unless
          // "m" was declared with texts as keys.
          const from = at
          skipBrackets('[', ']')
          flow.noteSubscript(command.word!.text.replace(/\W.*/s, ''), script.slice(from, at))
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
        // Passed over unread, so references in there get no placement.
        while (at < script.length && !sees('`')) at += sees('\\') ? 2 : 1
        at++
      } else scanCommands('`')
    } else if (sees('$((')) {
      // Leaves the position on the first of the two brackets, because scanCalculation() counts
      // from there.
      at++
      scanCalculation('(', ')')
    } else if (sees('$(')) {
      at += 2
      scanCommands(')')
    } else if (sees('${')) {
      const name = /\w*/y
      name.lastIndex = at + 2
      // The mark ends the name, so that "${a}b" is not taken for a variable "ab".
      add(name.exec(script)![0] + QUOTE)
      // The text for the flow starts at the dollar sign, while skipBrackets() has to start on the
      // brace.
      const from = at++
      skipBrackets('{', '}')
      flow.noteExpansion(script.slice(from, at))
    } else if (sees('$[')) {
      at++
      scanCalculation('[', ']')
    } else if (sees("$'")) {
      at += 2
      while (at < script.length && !sees("'")) at += sees('\\') ? 2 : 1
      at++
    } else {
      // Passes only the dollar sign. The caller reads the name as ordinary characters, which then
      // follow the mark.
      at++
    }
  }

  // Starts on an opening bracket and ends behind its counterpart: "((a*(b+1)))" counts up to 3 and
  // back to 0. Names in the collected text, here "a" and "b", must then hold numbers.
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
        // An escaped bracket goes into the text without being counted.
        if (sees('\\')) at++
        else if (sees(open)) brackets++
        else if (sees(close)) brackets--
        text += script[at++]
      }
    } while (brackets > 0 && at < script.length)
    flow.noteCalculation(text)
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
      // Also steps over the closing quote, on which skipQuotes() stops.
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
    // Without a mark nothing tells where the text would end.
    if (!end) isLost = true
    at += whole.length
    // "<<-'EOF'" gives the end "EOF", indented and quoted.
    return { end: end!.replace(/['"\\]/g, ''), isIndented: dash === '-', isQuoted: /['"\\]/.test(end!) }
  }

  // Where the command runs its input, the placements inside are dropped, and variables that the
  // shell expands in the text may not hold any reference's value either.
  function scanHereDocument(document: HereDocument): void {
    const from = at
    const inside = placedBy(() => scanLines(document))
    if (!document.command.run.isInputRun) placed.push(...inside)
    else if (!document.isQuoted)
      for (const [, name] of script.slice(from, at).matchAll(/(?<!\\)\$\{?([A-Za-z_]\w*|[1-9@*])/g))
        flow.noteEvaluation(name!)
  }

  function scanLines({ end, isIndented, isQuoted }: HereDocument): void {
    while (at < script.length) {
      if (isLineStart()) {
        const line = /.*/y
        line.lastIndex = at
        const text = line.exec(script)![0]
        if ((isIndented ? text.replace(/^\t+/, '') : text) === end) {
          // Only a whole line ends the text. A tab before "EOF" is allowed after "<<-" but not
          // after "<<". The 1 is for the line break.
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
  return flow.sift(placed)
}

/**
 * Both scanners take their names from here, so they agree: 3 gives "quillfen_value_3".
 */
export function shellVariable(value: number): string {
  return `quillfen_value_${value}`
}
