const RULE_OR_FENCE = /^(?:([-*_])(?: *\1){2,}$|```)/
/** More than any row shows. The patterns below are slow on a very long line. */
const LONGEST_PREVIEW = 1000

/** The first line of a Markdown text that says something, without its marks. */
export function plainPreview(markdown: string): string {
  const lines = markdown.split(/\r\n?|\n/).map(line => line.trim())
  const line = lines.find(line => line !== '' && !RULE_OR_FENCE.test(line)) ?? ''
  return line
    .slice(0, LONGEST_PREVIEW)
    .replace(/^#{1,6}\s+/, '')
    .replace(/^>\s*/, '')
    .replace(/^(?:[-*+]|\d+[.)])\s+(?:\[[ xX]\]\s+)?/, '')
    .replace(/!\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/(\*\*|__|~~)(.+?)\1/g, '$2')
    .replace(/(?<![\p{L}\p{N}])([*_])(\S(?:.*?\S)??)\1(?![\p{L}\p{N}])/gu, '$2')
    .replace(/`([^`]+)`/g, '$1')
    .trim()
}
