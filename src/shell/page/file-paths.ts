import { askCore } from './core-connection'

/** What the shell works on for a page: only the shell knows the way between a file and its path. */
export const heldFiles = new Map<number, File | HTMLInputElement>()

let lastNumber = 0

export async function pathOf(file: File): Promise<string> {
  return (await holding(file, number => askCore('shell:path-of', number))) as string
}

export async function filesAt(paths: readonly string[]): Promise<File[]> {
  const input = document.createElement('input')
  input.type = 'file'
  input.multiple = true
  await holding(input, number => askCore('shell:choose-files', number, paths))
  return [...input.files!]
}

async function holding<Result>(
  held: File | HTMLInputElement,
  use: (number: number) => Promise<Result>,
): Promise<Result> {
  const number = ++lastNumber
  heldFiles.set(number, held)
  try {
    return await use(number)
  } finally {
    heldFiles.delete(number)
  }
}
