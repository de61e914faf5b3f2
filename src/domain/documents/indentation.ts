const MOST_LINES = 2000
const WIDEST = 8

/** Where tabs are the rule, and where four blanks are. Elsewhere two are usual. */
const TABBED_NAMES = /\.(?:go|mk|mak|tsv|tab)$|^(?:GNUmakefile|makefile)\b|^\.git(?:config|modules)$/i
const WIDE_NAMES = /\.(?:py|pyi|rs|java|kt|kts|cs|c|h|cc|cpp|hpp|m|mm|swift|php|pl|sql|sh|bash|zsh|toml)$/i

/** What one level of a file is indented by: a tab, or some blanks. An unindented file goes by its name. */
export function indentationOf(text: string, name: string): string {
  if (/\.(?:tsv|tab)$/i.test(name)) return '\t'
  const steps = new Map<string, number>()
  const count = (unit: string) => steps.set(unit, (steps.get(unit) ?? 0) + 1)
  let former = 0
  let lines = 0
  for (const [, tab, blanks = ''] of text.matchAll(/^(?:(\t)|( *))(?=\S)/gm)) {
    if (++lines > MOST_LINES) break
    if (tab) count('\t')
    const step = Math.abs(blanks.length - former)
    // A single blank only lines something up, as in a comment.
    if (!tab && step > 1 && step <= WIDEST) count(' '.repeat(step))
    former = blanks.length
  }
  const [usual] = [...steps].sort(([, one], [, other]) => other - one)
  if (usual) return usual[0]
  if (TABBED_NAMES.test(name)) return '\t'
  return ' '.repeat(WIDE_NAMES.test(name) ? 4 : 2)
}
