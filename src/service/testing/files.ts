import { execFileSync } from 'node:child_process'
import {
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'

/** Contents by path. "-> x" is a link to x, and a path that ends in "/" an empty folder. */
export type Tree = Record<string, string | Uint8Array>

export function writeTree(folder: string, tree: Tree): void {
  for (const [name, content] of Object.entries(tree)) {
    const path = join(folder, name)
    mkdirSync(dirname(path), { recursive: true })
    if (name.endsWith('/')) mkdirSync(path)
    else if (typeof content === 'string' && content.startsWith('-> ')) symlinkSync(content.slice(3), path)
    else writeFileSync(path, content)
  }
}

export function readTree(folder: string, way = ''): Tree {
  const names = readdirSync(join(folder, way))
  const parts = names.map((name): Tree => {
    const path = join(folder, way, name)
    const found = lstatSync(path)
    if (found.isDirectory()) return readTree(folder, `${way}${name}/`)
    if (found.isSymbolicLink()) return { [way + name]: `-> ${readlinkSync(path)}` }
    return { [way + name]: found.isFile() ? readFileSync(path, 'utf8') : 'no file' }
  })
  return Object.assign(names.length === 0 && way ? { [way]: '' } : {}, ...parts)
}

/** Runs a line of the shell, in which Git knows its user and nothing of this machine's settings. */
export function shell(folder: string, line: string): string {
  const who = { GIT_AUTHOR_NAME: 'M', GIT_COMMITTER_NAME: 'M', EMAIL: 'm@x', GIT_CONFIG_NOSYSTEM: '1' }
  const env = { PATH: process.env.PATH, HOME: process.env.HOME, ...who }
  return execFileSync('sh', ['-ec', line], { cwd: folder, env, stdio: 'pipe', encoding: 'utf8' })
}
