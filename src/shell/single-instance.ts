import { linkSync, mkdirSync, openSync, renameSync, rmSync, statSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

const SOCKET = 'core.sock'

/** Several starts may find the socket of a dead process at once. After this time one of them has won. */
const TAKEOVER_MS = 100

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
 * Makes this process the owner of the folder, which hears the words of every later start. False when there is
 * an owner already, who has taken the words.
 */
export async function ownFolder(
  folder: string,
  words: string[],
  laterStart: (words: string[]) => void,
): Promise<boolean> {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const addressOf = shortAddresses(folder)
  if (await handOver(addressOf(SOCKET), words)) return false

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
    return true
  }
  server.close()
  for (const later of [words, ...early]) await handOver(addressOf(SOCKET), later)
  return false
}

/** Gives our socket the name that later starts look for, unless a living process has it. */
async function takeSharedName(
  folder: string,
  ownName: string,
  isTaken: () => Promise<boolean>,
): Promise<boolean> {
  const own = join(folder, ownName)
  const shared = join(folder, SOCKET)
  const { ino } = statSync(own)
  try {
    linkSync(own, shared)
    rmSync(own)
    return true
  } catch {
    if (await isTaken()) return false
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
      socket.end('taken')
      if (text) take(JSON.parse(text))
    })
  })
  server.unref()
  return new Promise((resolve, reject) => {
    server.once('error', reject).listen(address, () => resolve(server))
  })
}

/**
 * True when a living process has taken the words; without words, when there is one. It may be busy for long, and its
 * end closes the connection.
 */
function handOver(address: string, words: string[] | undefined): Promise<boolean> {
  return new Promise(resolve => {
    let answer = ''
    const socket = connect(address, () => socket.end(words ? JSON.stringify(words) : ''))
    socket.on('data', data => {
      answer += data
    })
    socket.on('error', () => {})
    socket.on('close', () => resolve(answer === 'taken'))
  })
}

/** A socket's address may have about 100 characters, and longer ones are cut. On Linux any folder has a short one. */
function shortAddresses(folder: string): (name: string) => string {
  const root = process.platform === 'linux' ? `/proc/self/fd/${openSync(folder, 'r')}` : folder
  return name => join(root, name)
}
