import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { atExit } from '../at-exit'
import { endingWithInput, endOpenSSH, finishOpenSSH, startOpenSSH } from './openssh-process'
import { prepareSocketPath } from './private-socket'

const START_LIMIT_MS = 5000
const LOAD_LIMIT_MS = 10_000

interface PrivateAgent {
  socket: string
  dispose(): void
}

/** An ssh-agent that holds this one key, which so reaches ssh without ever lying in a file. */
export async function startPrivateAgent(agentsFolder: string, privateKey: string): Promise<PrivateAgent> {
  const socket = prepareSocketPath(join(agentsFolder, randomUUID(), 'agent.sock'))
  const [program, ...words] = endingWithInput(['/usr/bin/ssh-agent', '-D', '-a', socket], dirname(socket))
  // The agent must not keep the key beyond the end of this process.
  const agent = spawn(program, words, { detached: true, stdio: ['pipe', 'pipe', 'ignore'] })
  const dispose = atExit(() => {
    endOpenSSH(agent)
    rmSync(dirname(socket), { recursive: true, force: true })
  })
  try {
    await untilListening(agent)
    await loadKey(socket, privateKey)
    return { socket, dispose }
  } catch (error) {
    dispose()
    throw error
  }
}

/** The agent prints the path of its socket as soon as it listens there. */
function untilListening(agent: ChildProcess): Promise<unknown> {
  let timer: NodeJS.Timeout
  return new Promise((resolve, reject) => {
    timer = setTimeout(() => reject(new Error('Ephemeral SSH agent did not start.')), START_LIMIT_MS)
    agent.stdout?.on('data', resolve)
    agent.on('error', reject)
    agent.on('exit', status => {
      reject(new Error(`Ephemeral SSH agent exited with status ${status ?? 'unknown'}.`))
    })
  }).finally(() => clearTimeout(timer))
}

async function loadKey(socket: string, privateKey: string): Promise<void> {
  // A key with a passphrase fails at once, where the desktop would open a question that nobody expects.
  const environment = { ...process.env, SSH_AUTH_SOCK: socket, SSH_ASKPASS_REQUIRE: 'never' }
  const input = privateKey.endsWith('\n') ? privateKey : `${privateKey}\n`
  const { ending, errors } = await finishOpenSSH(
    startOpenSSH('ssh-add', ['-'], environment),
    LOAD_LIMIT_MS,
    input,
  )
  if (ending === 'timedOut') throw new Error('Loading the Keychain private key timed out.')
  if (ending === 0) return
  const refusal = 'The Keychain private key could not be loaded.'
  // Nobody can answer that question, so it would be a riddle as a message.
  if (errors.startsWith('Enter passphrase')) throw new Error(`${refusal} It is protected by a passphrase.`)
  throw new Error(errors || refusal)
}
