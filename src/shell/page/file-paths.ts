import { askCore } from './core-connection'

/** Files that wait for the shell to look up their paths. Only the shell learns where a file comes from. */
export const files = new Map<number, File>()

let lastNumber = 0

export async function pathOf(file: File): Promise<string> {
  const number = ++lastNumber
  files.set(number, file)
  try {
    return (await askCore('shell:path-of', number)) as string
  } finally {
    files.delete(number)
  }
}
