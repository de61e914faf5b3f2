/** What a shell inherits. Variables that only concern how this service was started would mislead programs. */
export function terminalEnvironment(): Record<string, string> {
  const inherited = Object.entries(process.env).filter(
    (entry): entry is [string, string] =>
      entry[1] !== undefined && !/^(QUILFEN_|INVOCATION_ID$|JOURNAL_STREAM$)/.test(entry[0]),
  )
  return Object.fromEntries(inherited)
}
