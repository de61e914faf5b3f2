import { lstat } from 'node:fs/promises'

/** Moves an entry of this computer to the Trash. Where that cannot be done, the entry stays. */
export async function moveToTrash(path: string): Promise<void> {
  // The package passes over a missing path in silence.
  await lstat(path)
  const { default: trash } = await import('trash')
  await trash(path, { glob: false })
  const remains = await lstat(path).catch(() => undefined)
  if (remains) throw new Error(`The Trash did not take ${path}.`)
}
