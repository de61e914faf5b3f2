/** Any text as one word for a shell. */
export function shellArgument(text: string): string {
  return `'${text.replaceAll("'", "'\\''")}'`
}
