import { existsSync } from 'node:fs'
// The browser's own programs first: the scripts that distributions put around them may add flags.
import programs from './programs.json'

export function findChromium(): string {
  const program = programs[process.platform === 'darwin' ? 'darwin' : 'linux'].find(path => existsSync(path))
  if (!program) throw new Error('Chromium is not installed.')
  return program
}
