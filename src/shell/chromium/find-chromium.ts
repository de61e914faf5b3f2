import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
// On Linux the browser's own programs come first: the scripts that distributions put around them may add flags. On a Mac
// the browser for every day comes last: links that the user opens with it could end in ours.
import programs from './programs.json'

export function findChromium(): string {
  const program = programs[process.platform === 'darwin' ? 'darwin' : 'linux']
    .map(path => path.replace(/^~/, homedir()))
    .find(path => existsSync(path))
  if (!program) throw new Error('Chromium is not installed.')
  return program
}

/** Without our data folder, the same program is the user's own browser. */
export function openInEverydayBrowser(url: string): void {
  spawn(findChromium(), [url], { detached: true, stdio: 'ignore' }).unref()
}
