import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Puts a shell script into the folder "tools" of a test's home. */
export function installProgram(home: string, name: string, script: string): void {
  mkdirSync(join(home, 'tools'), { recursive: true })
  writeFileSync(join(home, 'tools', name), `#!/bin/sh\n${script}\n`, { mode: 0o755 })
}
