const MOST_BLANKS = 300
const MOST_BLANK_LINES = 10

/** Whether words stand so far below the others, or beside the view, that the text seems to end before them. */
export function hasWordGaps(view: HTMLElement): boolean {
  // biome-ignore lint/performance/useDomNodeTextContent: only this has the lines and blanks that are drawn
  const text = view.innerText
  return view.scrollWidth > view.clientWidth || withWordGapsClosed(text) !== text
}

/** The text with a sign in place of so many blanks or blank lines. */
export function withWordGapsClosed(text: string): string {
  return text.replace(/[\s\u2800]+/g, blanks =>
    blanks.length > MOST_BLANKS || blanks.split('\n').length > MOST_BLANK_LINES
      ? `\n␣ × ${blanks.length}\n`
      : blanks,
  )
}
