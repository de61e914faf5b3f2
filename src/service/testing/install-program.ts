import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Puts a script into the folder "tools" of a test's home. */
export function installProgram(home: string, name: string, script: string): void {
  mkdirSync(join(home, 'tools'), { recursive: true })
  writeFileSync(join(home, 'tools', name), script, { mode: 0o755 })
}
