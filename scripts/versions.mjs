// Writes src/generated/versions.ts from version.yml.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { parse } from 'yaml'
import { root } from './root.mjs'

export function writeVersions() {
  const versions = parse(readFileSync(join(root, 'version.yml'), 'utf8'))
  const target = join(root, 'src/generated/versions.ts')
  // With "as const" the values keep their literal types, so TypeScript sees the very version
  // strings, not just string.
  const text = `// Written by the build from version.yml.\nexport const versions = ${JSON.stringify(versions, null, 2)} as const\n`
  // An unchanged file is not written again, so its modification time stays.
  if (existsSync(target) && readFileSync(target, 'utf8') === text) return
  mkdirSync(join(root, 'src/generated'), { recursive: true })
  writeFileSync(target, text)
}
