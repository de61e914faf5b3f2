import { rename, writeFile } from 'node:fs/promises'

/** A reader, or a service that starts after a sudden end, finds the old content or the new one. */
export async function replaceFile(path: string, content: string): Promise<void> {
  const unfinished = `${path}.unfinished`
  await writeFile(unfinished, content, { mode: 0o600, flush: true })
  await rename(unfinished, path)
}
