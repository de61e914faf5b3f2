import { type FoundReference, findReferences, type Placement, placeInComment } from './references'

type Language = 'python' | 'node'

const COMMENTS = { python: /#.*/y, node: /\/\/.*|\/\*[\s\S]*?\*\/|^#!.*/y }
/** The first group is what stands in the quotes. A template that holds expressions is no simple text. */
const TEXTS = {
  python: /"""((?:\\.|[^\\])*?)"""|'''((?:\\.|[^\\])*?)'''|"((?:\\.|[^"\\\n])*)"|'((?:\\.|[^'\\\n])*)'/sy,
  node: /"((?:\\.|[^"\\\n])*)"|'((?:\\.|[^'\\\n])*)'|`((?:\\.|[^`\\])*)`/sy,
}
const PATTERN = /\/(?![*/])(?:\\.|\[(?:\\.|[^\]\\\n])*\]|[^/\\\n[])+\/\w*/y
const WORD = /[\w$]+/y
/** An operator or a word after which no division can come. */
const EXPECTS_VALUE =
  /(?:^|[(,=:[!&|?{};+\-*%~^<>]|\b(?:return|typeof|case|in|of|do|else|void|delete|throw|new|await))$/

const READ = {
  python: (value: number) =>
    `__import__("io").open(__import__("os").environ["QUILLFEN_VALUES"]+"/${value}",encoding="utf-8",newline="").read()`,
  // Modules have no "require", and old versions no other way.
  node: (value: number) =>
    `String((process.getBuiltinModule??require)("fs").readFileSync(process.env.QUILLFEN_VALUES+"/${value}"))`,
}

/** For Python and JavaScript, where a reference stands for a value, bare or as a whole text in quotes. */
export function placeInCode(code: string, language: Language): Placement[] {
  const placed: Placement[] = []
  const references = new Map(findReferences(code).map(found => [found.start, found]))
  let at = 0
  /** The last thing before this place that is neither blank nor comment. */
  let previous = ''

  const take = (pattern: RegExp): RegExpExecArray | null => {
    pattern.lastIndex = at
    return pattern.exec(code)
  }
  const place = (found: FoundReference, start: number, end: number) => {
    const next = /^\s*(.?)/s.exec(code.slice(end))![1]!
    const touches = /[\w$.'"`]/.test(code[start - 1] ?? '') || /[\w$'"`]/.test(code[end] ?? '')
    const joinsTexts = /['"`]$/.test(previous) || /['"`]/.test(next)
    const isKey = language === 'node' && next === ':' && /[{,]$/.test(previous)
    if (!touches && !joinsTexts && !isKey) placed.push({ found, start, end, expression: READ[language] })
  }

  while (at < code.length) {
    const found = references.get(at)
    const comment = take(COMMENTS[language])
    const text = take(TEXTS[language])
    if (found) {
      place(found, at, found.end)
      previous = 'x'
      at = found.end
    } else if (comment) {
      for (const { start } of findReferences(comment[0])) {
        const inside = references.get(at + start)
        if (inside) placed.push(placeInComment(inside))
      }
      at += comment[0].length
    } else if (text) {
      const content = text.slice(1).find(group => group !== undefined)!
      // A template in a template: from here on nobody knows what is text and what is code.
      if (text[0].startsWith('`') && /\$\{[^}]*$/.test(content)) break
      const inside = references.get(at + text[0].indexOf(content))
      if (inside?.text === content) place(inside, at, at + text[0].length)
      previous = text[0].slice(-1)
      at += text[0].length
    } else if (language === 'node' && code[at] === '/' && EXPECTS_VALUE.test(previous) && take(PATTERN)) {
      at += take(PATTERN)![0].length
      previous = 'x'
    } else {
      const word = take(WORD)?.[0] ?? code[at]!
      if (word.trim() !== '') previous = word
      at += word.length
    }
  }
  return placed
}
