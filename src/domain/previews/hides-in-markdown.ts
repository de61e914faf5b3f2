const HIDDEN = [
  // HTML, of which only a link's brackets are none.
  /<(?!https?:)[!?/a-z]/i,
  // What links and notes refer to, also when none does.
  /^[ \t>*+\-\d.)]*\[[^\]]+\]:/m,
  // A picture's address, and the title of a link.
  /!\[|\]\([^)]*["'(]/,
  // What stands behind the language of a block of code.
  /^[ \t>*+\-\d.)]*(?:`{3,}|~{3,})[^\s`~]*[ \t]+\S/m,
]

/** Whether a reader of the formatted text misses words that whoever reads the file gets. */
export function hidesInMarkdown(text: string): boolean {
  return HIDDEN.some(pattern => pattern.test(text))
}
