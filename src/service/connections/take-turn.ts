import { randomBytes } from 'node:crypto'
import { readdirSync, renameSync, rmSync } from 'node:fs'
import { createConnection, type Server, type Socket } from 'node:net'
import { join } from 'node:path'
import { listenOn } from './listen-on'

/** No name is longer than those of the sockets that the folder is for: the system limits their paths. */
const CLAIM = 'turn.'
const UNFINISHED = 'born.'

/**
 * Runs `act` while no other process does so for the same folder. Whoever wants a turn shows a socket there, and acts
 * once there is no other one. A socket dies with its process, so a crash holds up nobody.
 */
export async function takeTurn<Result>(folder: string, act: () => Promise<Result>): Promise<Result> {
  for (;;) {
    const claim = await Claim.show(folder)
    let stronger: Rival | undefined
    try {
      stronger = await outwaitWeaker(folder, claim.name)
      if (!stronger) return await act()
    } finally {
      claim.withdraw()
    }
    await stronger.gone
  }
}

/** Two that met would wait for each other for ever. So the one with the lower name stays, and the other gives way. */
async function outwaitWeaker(folder: string, ownName: string): Promise<Rival | undefined> {
  let rival = await liveRival(folder, ownName)
  while (rival && rival.name > ownName) {
    await rival.gone
    rival = await liveRival(folder, ownName)
  }
  return rival
}

class Claim {
  private readonly watchers: Socket[] = []

  private constructor(
    readonly name: string,
    private readonly path: string,
    private readonly server: Server,
  ) {
    server.on('connection', socket => this.watchers.push(socket.on('error', () => {})))
  }

  static async show(folder: string): Promise<Claim> {
    const id = randomBytes(3).toString('hex')
    const unfinished = join(folder, UNFINISHED + id)
    const name = CLAIM + id
    const server = await listenOn(unfinished)
    // Seen by others only now, when it answers.
    renameSync(unfinished, join(folder, name))
    return new Claim(name, join(folder, name), server)
  }

  withdraw(): void {
    rmSync(this.path, { force: true })
    this.server.close()
    for (const socket of this.watchers) socket.destroy()
  }
}

interface Rival {
  name: string
  /** Settles when it has withdrawn or died. */
  gone: Promise<void>
}

/** The one with the lowest name. */
async function liveRival(folder: string, ownName: string): Promise<Rival | undefined> {
  const names = readdirSync(folder).filter(name => name.startsWith(CLAIM) && name !== ownName)
  for (const name of names.sort()) {
    const rival = await watchClaim(folder, name)
    if (rival) return rival
    rmSync(join(folder, name), { force: true })
  }
  return undefined
}

/** Undefined when its process has gone. */
function watchClaim(folder: string, name: string): Promise<Rival | undefined> {
  return new Promise(resolve => {
    const socket = createConnection(join(folder, name))
    const gone = new Promise<void>(settle => socket.on('close', () => settle()))
    socket.on('connect', () => resolve({ name, gone }))
    socket.on('error', () => resolve(undefined))
    socket.resume()
  })
}
