const IDENTIFIER = /^[A-Za-z_$][\w$]*$/

/** They look like names, and are followed by a parenthesis like functions. */
const CONTROL_WORDS = new Set(
  (
    'if else elif for while do switch case match loop try catch except finally with return yield await new delete ' +
    'typeof sizeof throw raise'
  ).split(' '),
)

export interface Identifier {
  word: string
  from: number
  to: number
}

/** The name that touches a place of a line. */
export function identifierAt(text: string, offset: number): Identifier | undefined {
  let [from, to] = [offset, offset]
  while (isIdentifierCharacter(text[from - 1])) from--
  while (isIdentifierCharacter(text[to])) to++
  const word = text.slice(from, to)
  return isIdentifier(word) ? { word, from, to } : undefined
}

export function isIdentifier(word: string): boolean {
  return IDENTIFIER.test(word) && !CONTROL_WORDS.has(word)
}

/** Where the word first stands as a whole, or -1. */
export function wordColumn(line: string, word: string): number {
  for (let column = line.indexOf(word); column >= 0; column = line.indexOf(word, column + 1)) {
    if (!isIdentifierCharacter(line[column - 1]) && !isIdentifierCharacter(line[column + word.length])) {
      return column
    }
  }
  return -1
}

function isIdentifierCharacter(character: string | undefined): boolean {
  return character !== undefined && /[\w$]/.test(character)
}
