/** A text as editors hold it. A CR without an LF behind it is no line end, and stays. */
export function withLineFeeds(text: string): string {
  return text.replaceAll('\r\n', '\n')
}

/** An editor's text with the line ends of its file. */
export function toLineEnding(text: string, lineEnding: string): string {
  return lineEnding === 'CRLF' ? text.replaceAll('\n', '\r\n') : text
}
