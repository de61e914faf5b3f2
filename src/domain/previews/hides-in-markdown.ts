const HIDDEN = [
  // HTML, of which only the brackets of an address are none.
  /<(?!https?:\/\/[^\s<>]+>)[!?/a-z]/i,
  // What links and notes refer to, also when none does.
  /^[ \t>*+\-\d.)]*\[[^\]]+\]:/m,
  // A picture's address, a link without a text, and the title of a link.
  /!\[|\[\s*\]\(|\]\([^)]*["'(]/,
  // What stands at the start of a block of code, but for a language.
  /^[ \t>*+\-\d.)]*(?:`{3,}(?!.*`)|~{3,})(?![ \t]*\S{0,30}[ \t]*$)/m,
]

/** Whether a reader of the formatted text misses words that whoever reads the file gets. */
export function hidesInMarkdown(text: string): boolean {
  return HIDDEN.some(pattern => pattern.test(text)) || hasSurplusCells(text)
}

/** Those for which a table's heading has no column are left out. */
function hasSurplusCells(text: string): boolean {
  let columns = Number.POSITIVE_INFINITY
  return text.split('\n').some(line => {
    const row = line.replace(/\\[\\|]/g, '').replace(/^[\s>]*\|?|\|?\s*$/g, '')
    const cells = row.split('|').length
    if (/^(?=.*[|:])(?=.*-)[\s>|:-]+$/.test(line)) columns = cells
    else if (row === '') columns = Number.POSITIVE_INFINITY
    return cells > columns
  })
}
