import { homedir } from 'node:os'
import { absolutePlaces } from '../absolute-places'
import { installationIn } from '../installation/installation'
import { presentServiceManager } from '../installation/service-managers'

let desktop: Promise<Record<string, string> | undefined> | undefined

/** For when somebody comes who may have logged in since. It takes too long for each new terminal. */
export function lookForDesktop(): void {
  const earlier = desktop
  desktop = presentServiceManager(installationIn(homedir()))
    .variables()
    .catch(() => earlier)
}

/** What a shell inherits. */
export async function terminalEnvironment(): Promise<Record<string, string>> {
  return usersEnvironment({ ...process.env, ...(await desktop) })
}

/**
 * The variables of a program that this build has started, as its user knows them. Those that only concern how it was
 * started would mislead others.
 */
export function usersEnvironment({
  NODE_OPTIONS,
  LD_LIBRARY_PATH,
  ...environment
}: NodeJS.ProcessEnv): Record<string, string> {
  const users = Object.entries(environment).filter(
    (entry): entry is [string, string] =>
      entry[1] !== undefined && !/^(QUILFEN_|(INVOCATION_ID|JOURNAL_STREAM|TMUX|STY|ZELLIJ)$)/.test(entry[0]),
  )
  // Our programs are started without it.
  const nodeOptions = NODE_OPTIONS || environment.QUILFEN_NODE_OPTIONS
  return {
    ...Object.fromEntries(users),
    ...(nodeOptions && { NODE_OPTIONS: nodeOptions }),
    // Else a shell would load what lies in the folder that it starts in.
    ...(LD_LIBRARY_PATH && { LD_LIBRARY_PATH: absolutePlaces(LD_LIBRARY_PATH) }),
  }
}
