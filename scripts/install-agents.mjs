// Installs the real agents that tests play with. They take 1.4 GB, so all checkouts of a user share them: in the
// user's cache, under a name that follows from the pinned versions.
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { root } from './root.mjs'

const pinned = join(root, 'tests/agents/programs')

/** Answers the folder with the agents' commands. */
export function installAgents() {
  const cache = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'quillfen-test-agents')
  const versions = readFileSync(join(pinned, 'package.json'))
  const folder = join(cache, createHash('sha256').update(versions).digest('hex').slice(0, 16))
  if (!existsSync(folder)) {
    console.log('Installing the agents…')
    mkdirSync(cache, { recursive: true })
    const unfinished = mkdtempSync(`${folder}-`)
    try {
      cpSync(pinned, unfinished, { recursive: true })
      const npm = (...words) => execFileSync('npm', words, { cwd: unfinished, stdio: 'inherit' })
      npm('install', '--ignore-scripts', '--no-audit', '--no-fund')
      // These two put their native program in place. The scripts of other packages would download or compile.
      npm('rebuild', '@anthropic-ai/claude-code', 'opencode-ai')
      // Another checkout may have been faster.
      if (!existsSync(folder)) renameSync(unfinished, folder)
    } finally {
      rmSync(unfinished, { recursive: true, force: true })
    }
  }
  return join(folder, 'node_modules/.bin')
}
