import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** Puts a script into the folder "tools" of a test's home, or beside that. */
export function installProgram(home: string, name: string, script: string): void {
  const path = join(home, 'tools', name)
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, script, { mode: 0o755 })
}
