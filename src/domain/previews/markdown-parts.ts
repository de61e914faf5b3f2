const LARGEST_PART = 4000

/**
 * Parts a long document where its blocks begin. The time to read a piece grows much faster than its length. What the
 * links of a part refer to comes along with it.
 */
export function markdownParts(text: string): string[] {
  if (text.length <= LARGEST_PART) return [text]
  const parts: string[] = []
  const definitions = new Map<string, string>()
  let fence: string | undefined
  let isAfterBlank = false
  let part = ''
  for (const line of text.split('\n')) {
    if (!fence && isAfterBlank && part.length > LARGEST_PART && BLOCK_START.test(line)) {
      parts.push(part)
      part = ''
    }
    part += `${line}\n`
    isAfterBlank = line.trim() === ''
    const [, label] = (!fence && /^ {0,3}\[([^\]]+)\]:/.exec(line)) || []
    if (label !== undefined) definitions.set(label.toLowerCase(), line)
    const [, mark] = /^ {0,3}(`{3,}|~{3,})/.exec(line) ?? []
    if (mark !== undefined && (!fence || mark.startsWith(fence))) fence = fence ? undefined : mark
  }
  return [...parts, part].map(part => part + definitionsFor(part, definitions))
}

/** Not one that may go on with a list, a quote or a table. */
const BLOCK_START = /^[^\s*+\-\d>|]/

function definitionsFor(part: string, definitions: ReadonlyMap<string, string>): string {
  const labels = new Set([...part.matchAll(/\[([^\][]+)\]/g)].map(([, label]) => label!.toLowerCase()))
  return [...labels].map(label => (definitions.has(label) ? `\n${definitions.get(label)}` : '')).join('')
}
