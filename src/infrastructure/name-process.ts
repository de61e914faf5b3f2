import { writeFileSync } from 'node:fs'

/**
 * Gives this process a name of up to 15 letters. People and agents end servers that hang with `killall node` or
 * `pkill -f node`, which would take the application and all terminals along. So what runs our programs stands neither in
 * their names nor in their command lines, by which they are still found. A Mac lets no process change these, and goes by the
 * name of the file (`NODE_FILE`).
 */
export function nameProcess(name: string, commandLine = process.argv.slice(1).join(' ')): void {
  if (process.platform !== 'linux') return
  process.title = commandLine
  writeFileSync('/proc/self/comm', name)
}
