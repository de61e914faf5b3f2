import { randomUUID } from 'node:crypto'
import { open, rename } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { freeMemory } from '../../../infrastructure/free-memory'
import { withDraft } from './with-draft'

/** Nobody can use a chunk again: its memory is given back as soon as it stands on the disk. */
export type WriteChunk = (chunk: Uint8Array) => Promise<void>

/** The path keeps what it holds until all of the new content is on the disk. Only the user can read that. */
export async function writeWholeFile(
  path: string,
  fill: (write: WriteChunk) => Promise<void>,
  beforeReplacing?: () => Promise<void>,
): Promise<void> {
  // Without the file's own name, which may be as long as a name can be.
  const draft = join(dirname(path), `.quilfen-${randomUUID()}`)
  await withDraft(draft, async () => {
    await writeNewFile(draft, fill)
    await beforeReplacing?.()
    await rename(draft, path)
  })
}

export async function writeNewFile(path: string, fill: (write: WriteChunk) => Promise<void>): Promise<void> {
  const file = await open(path, 'wx', 0o600)
  let writing = Promise.resolve()
  try {
    // A chunk goes to the disk while the next is on its way. Its failure is thrown at the next wait.
    await fill(async chunk => {
      await writing
      writing = file.writeFile(chunk).then(() => freeMemory(chunk))
      writing.catch(() => {})
    })
    await writing
    await file.sync()
  } finally {
    await file.close()
  }
}
