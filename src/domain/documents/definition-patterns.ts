/**
 * Builds, for one word in one language, the sources of regular expressions that recognise a line
 * defining that word. The word is escaped, put into the language's entry of PATTERNS, and each
 * pair that comes back is turned into an object in the same order. That order carries meaning,
 * since the first match gives the kind. Nothing is compiled here.
 */
export type DefinitionLanguageId = 'python' | 'typescript' | 'rust' | 'cpp' | 'go'

export type DefinitionKind =
  | 'class'
  | 'constant'
  | 'declaration'
  | 'enum'
  | 'function'
  | 'interface'
  | 'macro'
  | 'method'
  | 'module'
  | 'namespace'
  | 'struct'
  | 'trait'
  | 'type'
  | 'variable'

export interface DefinitionPattern {
  kind: DefinitionKind
  source: string
}

/**
 * The lines that define a word; the first pattern that matches tells the kind. The service runs them, too, on an
 * engine without lookaround.
 */
export function definitionPatterns(language: DefinitionLanguageId, word: string): DefinitionPattern[] {
  // A "$" may stand in a name but is an operator in a pattern, so "$el" goes in as "\$el". Other
  // special characters are not escaped.
  return PATTERNS[language](word.replaceAll('$', '\\$')).map(([kind, source]) => ({ kind, source }))
}

const { raw } = String
/**
 * These two do the work of lookbehind and lookahead. Unlike \b they count "$" as part of a name,
 * and they consume the character they match.
 */
const BEFORE = '(?:^|[^A-Za-z0-9_$])'
const AFTER = '(?:[^A-Za-z0-9_$]|$)'
const ANNOTATION = '(?::[^=]+)?'
const MODIFIERS = raw`(?:(?:export|default|declare|public|private|protected|static|async|readonly|override|abstract|get|set)\s+)*`
const FUNCTION_VALUE = raw`(?:async\s*)?(?:function${AFTER}|\([^)]*\)\s*${ANNOTATION}=>|[A-Za-z0-9_$]+\s*=>)`
/**
 * At least one word and a blank must come before the name, which keeps a bare call such as
 * "run(x);" from passing for a declaration.
 */
const RETURN_TYPE_AND_SCOPE = raw`^\s*(?:[\w:<>,*&~]+\s+)+[*&]*(?:[\w<>]+::)*`

const PATTERNS: Record<DefinitionLanguageId, (word: string) => [DefinitionKind, string][]> = {
  python: word => [
    ['function', raw`^\s*(?:async\s+)?def\s+${word}\s*[(\[]`],
    ['class', raw`^\s*class\s+${word}\s*[:(\[]`],
    ['type', raw`^\s*type\s+${word}\s*[=\[]`],
    ['variable', raw`^${word}\s*${ANNOTATION}=[^=]`],
  ],
  // Function values come before plain variables, so "const f = () => 1" is a function and "const n
  // = 1" a variable. In the other order the first would never be told apart.
  typescript: word => [
    ['function', raw`${BEFORE}function\s*\*?\s*${word}\s*[<(]`],
    ['class', raw`${BEFORE}class\s+${word}${AFTER}`],
    ['interface', raw`${BEFORE}interface\s+${word}${AFTER}`],
    ['type', raw`${BEFORE}type\s+${word}\s*(?:<[^=]*>)?\s*=`],
    ['enum', raw`${BEFORE}enum\s+${word}${AFTER}`],
    ['namespace', raw`${BEFORE}(?:namespace|module)\s+${word}\s*\{`],
    ['function', raw`${BEFORE}(?:const|let|var)\s+${word}\s*${ANNOTATION}=\s*${FUNCTION_VALUE}`],
    ['variable', raw`${BEFORE}(?:const|let|var)\s+${word}\s*${ANNOTATION}=`],
    ['method', raw`^\s*${MODIFIERS}\*?${word}\s*(?:<[^>]*>)?\s*\([^;]*\)\s*(?::\s*[^;{]+)?\{\s*$`],
    ['method', raw`^\s*${MODIFIERS}${word}\s*[?!]?\s*[:=]\s*${FUNCTION_VALUE}`],
  ],
  rust: word => [
    ['function', raw`${BEFORE}fn\s+${word}\s*[<(]`],
    ['struct', raw`${BEFORE}struct\s+${word}${AFTER}`],
    ['enum', raw`${BEFORE}enum\s+${word}${AFTER}`],
    ['trait', raw`${BEFORE}trait\s+${word}${AFTER}`],
    ['type', raw`${BEFORE}(?:type|union)\s+${word}${AFTER}`],
    ['module', raw`${BEFORE}mod\s+${word}\s*[{;]`],
    ['constant', raw`${BEFORE}(?:const|static)\s+(?:mut\s+)?${word}\s*:`],
    ['macro', raw`${BEFORE}macro_rules!\s*${word}${AFTER}`],
  ],
  // A parenthesis with no semicolon up to the line's end marks a function, and one closed by a
  // semicolon a declaration. "class Foo;" matches nothing, as a colon, a brace or the line's end
  // must follow the name.
  cpp: word => [
    ['macro', raw`^\s*#\s*define\s+${word}${AFTER}`],
    [
      'class',
      raw`${BEFORE}(?:class|struct|union|enum(?:\s+(?:class|struct))?)\s+(?:[A-Z_][A-Z0-9_]*\s+)?${word}\s*(?:final\s*)?(?:[:{]|$)`,
    ],
    ['type', raw`${BEFORE}typedef\s.*(?:\W${word}\s*;|\(\s*\*\s*${word}\s*\))`],
    ['type', raw`${BEFORE}using\s+${word}\s*=`],
    ['namespace', raw`${BEFORE}namespace\s+${word}${AFTER}`],
    ['function', raw`${RETURN_TYPE_AND_SCOPE}${word}\s*\([^;]*$`],
    [
      'declaration',
      raw`${RETURN_TYPE_AND_SCOPE}${word}\s*\([^;]*\)\s*(?:const\s*)?(?:noexcept\s*)?(?:override\s*)?;`,
    ],
  ],
  go: word => [
    ['function', raw`^func\s+(?:\([^)]*\)\s*)?${word}\s*[\[(]`],
    ['type', raw`^\s*type\s+${word}${AFTER}`],
    ['variable', raw`^\s*(?:var|const)\s+${word}${AFTER}`],
  ],
}
