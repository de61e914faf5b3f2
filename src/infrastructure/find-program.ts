import { constants } from 'node:fs'
import { access, stat } from 'node:fs/promises'
import { isAbsolute, join } from 'node:path'
import { getEnvironmentData, isMainThread, setEnvironmentData } from 'node:worker_threads'
import { askDisk } from './ask-disk'

/**
 * Where PATH leads. All of Node.js stands still until a program has begun, so it must not search for one itself: the
 * user's PATH may name a folder on a network drive that has gone. A path stays what it is.
 */
export async function findProgram(name: string): Promise<string> {
  if (isAbsolute(name)) return name
  const { PATH = '' } = process.env
  const key = `${PATH}/${name}`
  // New threads know it, too.
  const known = String(getEnvironmentData(key) ?? '')
  // A thread may stand still. Each one that looked for itself could hold another of the few that all file work shares.
  if (!isMainThread) return known || name
  for (const path of [known, ...PATH.split(':').map(folder => join(folder, name))]) {
    if (!(await isProgram(path))) continue
    setEnvironmentData(key, path)
    return path
  }
  // Whoever starts it learns that there is none.
  return join('/bin', name)
}

export async function isProgram(path: string): Promise<boolean> {
  if (!isAbsolute(path)) return false
  try {
    await askDisk(path, () => access(path, constants.X_OK))
    return (await stat(path)).isFile()
  } catch {
    return false
  }
}
