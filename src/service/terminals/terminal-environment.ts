/** What a shell inherits. */
export function terminalEnvironment(): Record<string, string> {
  return usersEnvironment(process.env)
}

/**
 * The variables of a program that this build has started, as its user knows them. Those that only concern how it was
 * started would mislead others.
 */
export function usersEnvironment({
  NODE_OPTIONS,
  ...environment
}: NodeJS.ProcessEnv): Record<string, string> {
  const users = Object.entries(environment).filter(
    (entry): entry is [string, string] =>
      entry[1] !== undefined && !/^(QUILFEN_|INVOCATION_ID$|JOURNAL_STREAM$)/.test(entry[0]),
  )
  // Our programs are started without it.
  const nodeOptions = NODE_OPTIONS || environment.QUILFEN_NODE_OPTIONS
  return { ...Object.fromEntries(users), ...(nodeOptions && { NODE_OPTIONS: nodeOptions }) }
}
