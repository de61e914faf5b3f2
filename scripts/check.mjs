// Types and lint. The import rules of the rooms are a test of their own (tests/rooms.test.ts).
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { root } from './root.mjs'
import { writeVersions } from './versions.mjs'

export async function check() {
  writeVersions()
  const results = await Promise.all([
    run('tsc', '-p', '.'),
    run('tsc', '-p', 'src/domain'),
    run('tsc', '-p', 'src/renderer'),
    run('biome', 'check', '.'),
  ])
  return results.every(Boolean)
}

function run(program, ...words) {
  return new Promise(resolve => {
    const child = spawn(join(root, 'node_modules/.bin', program), words, { cwd: root, stdio: 'inherit' })
    child.on('exit', code => resolve(code === 0))
  })
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) process.exit((await check()) ? 0 : 1)
