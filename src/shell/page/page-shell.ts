import type { Off } from '../subscription'

/** What the shell's first script leaves to the page's own scripts. */
interface PageShell {
  readonly presets: Readonly<Record<string, unknown>>
  ask(channel: string, ...args: unknown[]): Promise<unknown>
  tell(channel: string, ...args: unknown[]): void
  on(channel: string, listener: (value: unknown) => void): Off
  pathOf(file: File): Promise<string>
  filesAt(paths: readonly string[]): Promise<File[]>
  usersSite(): HTMLElement | undefined
  /** What the shell is asked about, by number. */
  readonly heldFiles: ReadonlyMap<number, File | HTMLInputElement>
}

declare global {
  var pageShell: PageShell
}
