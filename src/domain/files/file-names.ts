import type { FileEntry } from './file-records'

/** Only a name with spaces at its edges may be used all the same. */
export type FileNameProblem =
  | { kind: 'onlySpaces' | 'slash' | 'edgeSpace' }
  | { kind: 'invalidName' | 'exists' | 'notFolder'; name: string }
  | { kind: 'invalidPath'; path: string }

/** A new entry may have folders before its name. One that is renamed may not, and may keep its name. */
export type NameUse = { nested: true } | { nested: false; current: string }

export function fileNameProblem(
  typed: string,
  siblings: readonly Pick<FileEntry, 'name' | 'isDirectory'>[],
  use: NameUse,
): FileNameProblem | null {
  if (typed === '') return null
  if (typed.trim() === '') return { kind: 'onlySpaces' }
  if (!use.nested && typed.includes('/')) return { kind: 'slash' }

  const names = typed.split('/')
  const invalid = names.find(name => !validFileName(name))
  if (invalid === '') return { kind: 'invalidPath', path: typed }
  if (invalid !== undefined) return { kind: 'invalidName', name: invalid }

  const name = names[0]!
  const sibling = use.nested || name !== use.current ? siblings.find(other => other.name === name) : undefined
  if (sibling && names.length === 1) return { kind: 'exists', name }
  if (sibling && !sibling.isDirectory) return { kind: 'notFolder', name }
  return names.some(part => part !== part.trim()) ? { kind: 'edgeSpace' } : null
}

export function forbidsName(problem: FileNameProblem | null): boolean {
  return problem !== null && problem.kind !== 'edgeSpace'
}

/** The first of "report copy.pdf", "report copy 2.pdf"… that is free. */
export function keepBothFileName(name: string, isDirectory: boolean, taken: ReadonlySet<string>): string {
  const stem = fileNameStem(name, isDirectory)
  for (let number = 1; ; number++) {
    const candidate = `${stem} copy${number > 1 ? ` ${number}` : ''}${name.slice(stem.length)}`
    if (!taken.has(candidate)) return candidate
  }
}

/** The name without its extension. Folders have none, and neither has ".env". */
export function fileNameStem(name: string, isDirectory: boolean): string {
  const dot = name.lastIndexOf('.')
  return isDirectory || dot < 1 ? name : name.slice(0, dot)
}

function validFileName(name: string): boolean {
  return !['', '.', '..'].includes(name.trim()) && !/[/\0]/.test(name)
}
