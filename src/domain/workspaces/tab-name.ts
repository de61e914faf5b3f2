import { baseName } from '../files/paths'

/** What a tab is called until its user gives it a name: as its first terminal calls itself, else by its folder. */
export function automaticTabName(firstPaneTitle: string | undefined, workingDirectory: string): string {
  return firstPaneTitle || baseName(workingDirectory)
}
