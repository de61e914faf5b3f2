/** The absolute path that a person means. Dots in it are left for the machine to resolve. */
export function resolveTypedPath(text: string, currentFolder: string, homeFolder: string): string {
  const typed = text.trim()
  if (typed === '' || typed.includes('\0')) throw new Error('Enter a file or folder path.')
  if (/^~[^/]/.test(typed)) throw new Error("Use ~/ for this machine's home directory.")
  const path = typed.replace(/^~/, () => homeFolder)
  const absolute = path.startsWith('/') ? path : `${currentFolder}/${path}`
  return absolute.replace(/\/+/g, '/').replace(/(?<=.)\/$/, '')
}
