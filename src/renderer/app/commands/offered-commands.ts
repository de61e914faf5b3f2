import { type AppCommandEntry, appCommandList } from './app-command-list'
import { commandActions } from './command-actions'

/** The commands that do something, labelled in the language of the moment. */
export function offeredCommands(): AppCommandEntry[] {
  return appCommandList().filter(({ command }) => commandActions[command])
}
