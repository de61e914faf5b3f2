import { baseName } from '../files/paths'

interface TerminalPlace {
  host: string
  folder: string
  /** What has the foreground; empty at a prompt. */
  program: string
}

/** A terminal's own title, else its program's name. At a prompt that is empty, and its folder names it. */
export function terminalTitle(ownTitle: string, place: TerminalPlace): string {
  return ownTitle === '' || repeatsPlace(ownTitle, place) ? place.program : ownTitle
}

/** Many shells set "mia@host: ~/folder", which begins the same in every tab. Another host is worth telling. */
function repeatsPlace(title: string, { host, folder }: TerminalPlace): boolean {
  const [, namedHost, path] = /^[^\s@]+@([\w.-]+): ?([~/].*)$/.exec(title) ?? []
  if (!namedHost || !path || namedHost.split('.')[0] !== host.split('.')[0]) return false
  // The shell names its folder by the links that led there, so the two cannot be compared as a whole.
  return !path.includes(' ') || baseName(path) === baseName(folder)
}
