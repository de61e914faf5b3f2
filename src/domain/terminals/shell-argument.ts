/** Any text as one word for a shell. A backslash stands outside the quotes too: in fish it escapes inside them. */
export function shellArgument(text: string): string {
  return `'${text.replace(/['\\]/g, "'\\$&'")}'`
}
