import { linkSync, mkdirSync, openSync, renameSync, rmSync, statSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { wantsOtherDisplay } from './wanted-display'

const SOCKET = 'core.sock'

/** Several starts may find the socket of a dead process at once. After this time one of them has won. */
const TAKEOVER_MS = 100

/** The owner has taken the words of a later start, or refuses them because its windows are on another display. */
type Answer = 'taken' | 'elsewhere'

let isLeaving = false
let isStaying: Promise<boolean> = Promise.resolve(true)

/** From now on a later start waits for the end of this process, and then takes its place. */
export function leaveFolder(): void {
  isLeaving = true
}

/** Later starts wait for this. If it fails, this process ends, and one of them takes its place. */
export function holdLaterStarts(until: Promise<unknown>): void {
  isStaying = until.then(
    () => true,
    () => false,
  )
}

/**
 * Makes this process the owner of the folder, which hears the words of every later start, unless there is an owner
 * already, who answers.
 */
export async function ownFolder(
  folder: string,
  words: string[],
  laterStart: (words: string[]) => void,
): Promise<'owner' | Answer> {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const addressOf = shortAddresses(folder)
  const answer = await handOver(addressOf(SOCKET), words)
  if (answer) return answer

  const ownName = `core.${process.pid}.sock`
  const early: string[][] = []
  let isOwner = false
  const server = await listen(addressOf(ownName), later => {
    if (isOwner) laterStart(later)
    else early.push(later)
  })
  isOwner = await takeSharedName(folder, ownName, () => handOver(addressOf(SOCKET), undefined))
  if (isOwner) {
    process.on('exit', () => rmSync(join(folder, SOCKET), { force: true }))
    early.forEach(laterStart)
    return 'owner'
  }
  server.close()
  const ownAnswer = await handOver(addressOf(SOCKET), words)
  for (const later of early) await handOver(addressOf(SOCKET), later)
  return ownAnswer ?? 'taken'
}

/** Gives our socket the name that later starts look for, unless a living process has it. */
async function takeSharedName(
  folder: string,
  ownName: string,
  askOwner: () => Promise<Answer | undefined>,
): Promise<boolean> {
  const own = join(folder, ownName)
  const shared = join(folder, SOCKET)
  const { ino } = statSync(own)
  try {
    linkSync(own, shared)
    rmSync(own)
    return true
  } catch {
    if (await askOwner()) return false
  }
  renameSync(own, shared)
  await sleep(TAKEOVER_MS)
  return statSync(shared, { throwIfNoEntry: false })?.ino === ino
}

function listen(address: string, take: (words: string[]) => void): Promise<Server> {
  const server = createServer({ allowHalfOpen: true }, socket => {
    let text = ''
    socket.setEncoding('utf8')
    socket.on('data', data => {
      text += data
    })
    socket.on('error', () => {})
    socket.on('end', async () => {
      if (!(await isStaying) || isLeaving) return
      const words: string[] = JSON.parse(text || '[]')
      const answer: Answer = wantsOtherDisplay(words) ? 'elsewhere' : 'taken'
      socket.end(answer)
      if (text && answer === 'taken') take(words)
    })
  })
  server.unref()
  return new Promise((resolve, reject) => {
    server.once('error', reject).listen(address, () => resolve(server))
  })
}

/**
 * What a living process answers, also without words; nothing when there is none. It may be busy for long, and its end
 * closes the connection.
 */
function handOver(address: string, words: string[] | undefined): Promise<Answer | undefined> {
  return new Promise(resolve => {
    let answer = ''
    const socket = connect(address, () => socket.end(words ? JSON.stringify(words) : ''))
    socket.on('data', data => {
      answer += data
    })
    socket.on('error', () => {})
    socket.on('close', () => resolve(answer === 'taken' || answer === 'elsewhere' ? answer : undefined))
  })
}

/** A socket's address may have about 100 characters, and longer ones are cut. On Linux any folder has a short one. */
function shortAddresses(folder: string): (name: string) => string {
  const root = process.platform === 'linux' ? `/proc/self/fd/${openSync(folder, 'r')}` : folder
  return name => join(root, name)
}
