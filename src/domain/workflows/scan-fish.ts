/*
 * Walks a fish script once from start to end and finds, for its references, where a variable in
 * double quotes can stand instead. All nested scans share one position and one list of placements.
 * Words and redirections go to a ShellCommand, which decides at its end which of its references
 * can become values, while a ValueFlow notes where its variables lead. The flow sifts the list
 * only after the last command, because a later use of a variable can rule out an earlier
 * placement.
 */
import { findReferences, type Placement, placeInComment } from './references'
import { shellVariable } from './scan-shell'
import { type AssignedPlacement, ShellCommand, VARIABLE } from './shell-command'
import { ValueFlow } from './value-flow'

const MOST_LEVELS = 50

/** As for other shells. fish itself never calculates with the value of a variable, and has no here-documents. */
export function placeInFish(script: string): Placement[] {
  const placed: AssignedPlacement[] = []
  const references = new Map(findReferences(script).map(found => [found.start, found]))
  const flow = new ValueFlow(script)
  let at = 0
  let depth = 0
  let isLost = false

  const sees = (text: string) => script.startsWith(text, at)

  function scanCommands(isInWord: boolean): void {
    if (++depth > MOST_LEVELS) {
      isLost = true
      // Every open loop stops at the end of the script, so the whole recursion unwinds without an
      // exception.
      at = script.length
    }
    let command = new ShellCommand()

    const endCommand = () => {
      command.endWord()
      placed.push(...command.placements())
      flow.noteCommand(command)
      command = new ShellCommand()
    }
    /** Quotes around it end before the variable and begin anew after it, so that its name ends there as well. */
    const takeReference = (quote = '') => {
      const found = references.get(at)!
      // Inside single quotes, value 0 gives '"$quillfen_value_0"'; outside quotes only the double
      // quotes remain.
      const expression = (value: number) => `${quote}"$${shellVariable(value)}"${quote}`
      command.addReference({ found, start: at, end: found.end, expression })
      at = found.end
    }
    const scanSubstitution = () => {
      command.add('$')
      at = script.indexOf('(', at) + 1
      // What the inner command places is cut from the shared list and handed to the outer word,
      // whose use decides whether it stays.
      const from = placed.length
      scanCommands(true)
      command.addInner(placed.splice(from))
    }
    const addCharacter = (isExpanded = true) => {
      command.add(isExpanded && sees('$') ? VARIABLE : script[at]!)
      at++
    }
    const scanQuotes = (quote: string) => {
      command.addQuote()
      at++
      while (at < script.length && !sees(quote)) {
        if (references.has(at)) takeReference(quote)
        else if (sees('\\')) at += 2
        else if (quote === '"' && sees('$(')) scanSubstitution()
        else addCharacter(quote === '"')
      }
      command.addQuote()
      at++
    }

    while (at < script.length) {
      const character = script[at]!
      if (references.has(at)) {
        takeReference()
      } else if (character === '\\') {
        if (script[at + 1] !== '\n') command.add(script[at + 1] ?? '')
        at += 2
      } else if (character === "'" || character === '"') {
        scanQuotes(character)
      } else if (character === '(') {
        scanSubstitution()
      } else if (character === ' ' || character === '\t') {
        command.endWord()
        at++
      } else if (character === '#' && !command.word) {
        while (at < script.length && !sees('\n')) {
          const found = references.get(at)
          if (found) placed.push(placeInComment(found))
          at = found?.end ?? at + 1
        }
      } else if (character === '<' || character === '>') {
        command.redirect('file')
        at++
        while (/[<>&|?]/.test(script[at] ?? '')) at++
      } else if (sees('&>')) {
        // The sign becomes a word of its own, which redirect() drops at the next character;
        // otherwise "&" would end the command here.
        command.add('&')
        at++
      } else if (/[;&|)\n]/.test(character)) {
        endCommand()
        at++
        if (character === ')' && isInWord) {
          depth--
          return
        }
      } else {
        addCharacter()
      }
    }
    endCommand()
  }

  scanCommands(false)
  return isLost ? [] : flow.sift(placed)
}
