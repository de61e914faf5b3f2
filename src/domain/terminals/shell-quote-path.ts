import { shellArgument } from './shell-argument'

/** A path as it is typed into a terminal: one word for the shell, followed by a space. */
export function shellQuotePath(path: string): string {
  return /^[\w@%+=:,./-]+$/.test(path) ? `${path} ` : `${shellArgument(path)} `
}
