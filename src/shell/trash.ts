import { lstat } from 'node:fs/promises'
import { moveToDesktopTrash } from './desktop-trash'

/** Moves an entry of this computer to the Trash. Where that cannot be done, the entry stays. */
export async function moveToTrash(path: string): Promise<void> {
  // On Linux the package copies and deletes what lies on another disk, and can stop half-way.
  if (process.platform !== 'darwin') return moveToDesktopTrash(path)
  // It passes over a missing path in silence.
  await lstat(path)
  const { default: trash } = await import('trash')
  await trash(path, { glob: false })
  const remains = await lstat(path).catch(() => undefined)
  if (remains) throw new Error(`The Trash did not take ${path}.`)
}
