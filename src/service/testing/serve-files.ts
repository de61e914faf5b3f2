import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { type Tree, writeTree } from './files'
import { startTestService } from './test-service'

/** A service with one client, and a folder with these files. `at` gives a path in it. */
export async function serveFiles(tree: Tree = {}) {
  const service = await startTestService()
  const folder = join(service.home, 'files')
  mkdirSync(folder)
  writeTree(folder, tree)
  return { service, client: await service.connect('a'), folder, at: (path: string) => join(folder, path) }
}
