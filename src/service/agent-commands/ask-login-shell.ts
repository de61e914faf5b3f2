import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { basename } from 'node:path'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { shellArgument } from '../../domain/terminals/shell-argument'
import type { ShellEnvironment } from '../../domain/workflows/definition'
import { signalGroup } from '../keeper/programs/hang-up'
import { timedOut } from '../requests/failure'
import { lookForDesktop, terminalEnvironment, usersEnvironment } from '../terminals/terminal-environment'

/** As long as somebody waits for the answer. */
const LONGEST_START_MS = 10_000

interface LoginChoices {
  kind?: ShellEnvironment
  /** Run before: profiles define functions that load a program only when it is called. */
  first?: string
  longestStartMs?: number
}

/** What a command finds when it is typed into a new terminal. */
export interface Login {
  environment: Record<string, string>
  /** What the shell itself knows: its aliases and functions. */
  words: string[]
}

const LIST_FUNCTIONS: Record<string, string> = {
  bash: 'compgen -A function',
  zsh: `print -rl -- \${(k)functions}`,
  fish: 'functions --names',
}

/** The profile's NODE_OPTIONS may be meant for another version. */
const PRINT_ENVIRONMENT = `QUILFEN_NODE_OPTIONS=\${NODE_OPTIONS-} NODE_OPTIONS= exec "$0" -p "JSON.stringify(process.env)"`

/**
 * Many profiles start tmux, screen or Zellij in place of the shell, unless it runs in one already. A tmux that they call
 * all the same would put its socket in place of whatever the path leads to.
 */
const IN_ANOTHER_TERMINAL = { TMUX: '/nonexistent/tmux,0,0', STY: '0', ZELLIJ: '0' }

/**
 * Agents are mostly installed where only the user's own profile looks, so the service's environment won't do. What an
 * interactive shell reads belongs to that, unless the user wants to do without it.
 */
export async function askLoginShell(
  shellPath: string,
  home: string,
  { kind = 'interactive', first = '', longestStartMs = LONGEST_START_MS }: LoginChoices = {},
): Promise<Login> {
  // Profiles print things of their own.
  const mark = randomUUID()
  const printEnvironment = `/bin/sh -c ${shellArgument(PRINT_ENVIRONMENT)} ${shellArgument(process.execPath)}`
  const listWords = ['alias', LIST_FUNCTIONS[basename(shellPath)] ?? []].flat().join('; ')
  const script = [listWords, printEnvironment].map(line => `echo ${mark}; ${line}; `).join('')
  const words = [...(kind === 'interactive' ? ['-i'] : []), '-c', `${first}${script}echo ${mark}`]
  lookForDesktop()
  const inherited = await terminalEnvironment()
  const isWhole = (text: string) => text.split(mark).length > 3
  const ask = (environment: Login['environment']) =>
    outputOf(shellPath, words, home, environment, isWhole, longestStartMs)
  let output = await ask(inherited)
  if (!isWhole(output)) output = await ask({ ...inherited, ...IN_ANOTHER_TERMINAL })
  const [, known = '', printed = ''] = output.split(mark)
  const told = parseJson(printed)
  // A profile may end in another program all the same, which tells nothing.
  const environment = isPlainRecord(told) ? usersEnvironment(told as Record<string, string>) : inherited
  return {
    environment: { ...environment, PATH: `${environment.PATH}:${home}/.local/bin` },
    words: [...known.matchAll(/^(?:alias )?([\w.-]+)(?=[=\s]|$)/gm)].map(([, name]) => name!),
  }
}

/** Does not wait for the output's end, which helpers that a profile starts keep open. */
function outputOf(
  shellPath: string,
  words: string[],
  home: string,
  environment: Login['environment'],
  isWhole: (output: string) => boolean,
  longestStartMs: number,
) {
  const shell = spawn(shellPath, words, {
    // By this every shell knows that somebody logs in. csh takes no option for it beside others.
    argv0: `-${basename(shellPath)}`,
    cwd: home,
    env: environment,
    stdio: ['ignore', 'pipe', 'ignore'],
    // An interactive shell would take over the terminal that the service was started from.
    detached: true,
  })
  // With whatever the profile waits for.
  const end = () => {
    if (shell.pid) signalGroup(shell.pid, 'SIGKILL')
  }
  // A shell of its own group would outlive the service.
  process.once('exit', end)
  let output = ''
  let timer: NodeJS.Timeout
  return new Promise<string>((resolve, reject) => {
    timer = setTimeout(() => {
      end()
      reject(timedOut())
    }, longestStartMs)
    shell.on('error', reject).on('close', () => resolve(output))
    shell.stdout.setEncoding('utf8').on('data', text => {
      output += text
      if (isWhole(output)) resolve(output)
    })
  }).finally(() => {
    clearTimeout(timer)
    process.off('exit', end)
    shell.stdout.destroy()
  })
}
