import { routableRemoteHost } from '../../domain/browser/remote-address'
import { InTurn } from '../../domain/in-turn'
import type { DetourKind, MachineWay } from '../../shell/network/proxy-messages'
import { partition } from '../../shell/partitions'
import type { Off } from '../../shell/subscription'
import type { SiteMachine, SiteWay } from '../machines/ssh-tunnels'
import { htmlPreviewPort } from '../previews/html-preview-server'

/** Each has an ssh of its own, and a site may try all ports there are. */
const MOST_PORTS = 20

interface Network {
  /** The open pages. A machine that is saved twice, or is this computer itself, has them in one partition. */
  readonly pages: Set<OpenPage>
  machine?: SiteMachine
  kind: DetourKind | null
  /** What connections have asked for, the latest at the end. They last until the last page has gone. */
  readonly ways: Map<string, { release(): void }>
  readonly portOpenings: InTurn
  /** All changes of one partition's route run one after another. */
  lastChange: Promise<unknown>
}

interface OpenPage {
  /** What it leaves to its machine; nothing on this computer. */
  kind: DetourKind | null
}

/**
 * Keeps the sites of remote machines away from what only this computer can reach. Their machine takes over every
 * connection that would end there, and all others, too, where a profile browses through its network.
 */
export class MachineNetworks {
  private readonly networks = new Map<string, Network>()

  constructor(private readonly machineOf: (serviceId: string) => SiteMachine) {}

  /**
   * Comes before a page of the partition opens. Settles when nothing can leave by another way than the page's, and
   * gives the function that ends its use.
   */
  attach(name: string, serviceId: string, kind: DetourKind | null): Promise<Off> {
    return this.change(name, async network => {
      const page = { kind }
      network.machine = this.machineOf(serviceId)
      network.pages.add(page)
      try {
        // Whoever may not use the network learns it before there is a page.
        if (kind === 'everything') await openNetwork(network)
        await lead(name, network)
      } catch (error) {
        await detach(name, network, page)
        throw error
      }
      return () => void this.change(name, () => detach(name, network, page))
    })
  }

  private change<Result>(name: string, work: (network: Network) => Promise<Result>): Promise<Result> {
    const network = this.networks.get(name) ?? {
      pages: new Set(),
      kind: null,
      ways: new Map(),
      portOpenings: new InTurn(),
      lastChange: Promise.resolve(),
    }
    this.networks.set(name, network)
    const change = network.lastChange.then(() => work(network))
    network.lastChange = change.catch(() => {})
    return change
  }
}

async function detach(name: string, network: Network, page: OpenPage): Promise<void> {
  const { pages, ways } = network
  pages.delete(page)
  // Workers may outlive the last page. For them nothing leads anywhere any more.
  if (pages.size > 0) await lead(name, network)
  if ([...pages].some(({ kind }) => kind)) return
  for (const { release } of ways.values()) release()
  ways.clear()
}

async function lead(name: string, network: Network): Promise<void> {
  const kinds = [...network.pages].map(({ kind }) => kind)
  const kind = (['everything', 'loopback'] as const).find(other => kinds.includes(other)) ?? null
  if (kind === network.kind) return
  network.kind = kind
  await partition(name).route(kind && { kind, wayTo: (host, port) => findWay(network, host, port) })
}

async function findWay(network: Network, host: string, port: number): Promise<MachineWay> {
  // The application itself delivers a machine's files there.
  if (port === htmlPreviewPort(host)) return { port, isProxy: false }
  if (network.kind === 'everything') return { port: await openNetwork(network), isProxy: true }
  const remoteHost = routableRemoteHost(host)
  const name = `${remoteHost} ${port}`
  const open = () => hold(network, name, machineOf(network).openPort(remoteHost, port))
  // A site that tries many ports makes ssh log in once at a time.
  return { port: await (network.ways.has(name) ? open() : network.portOpenings.run(open)), isProxy: false }
}

function openNetwork(network: Network): Promise<number> {
  return hold(network, '', machineOf(network).openNetwork())
}

function machineOf({ machine, pages }: Network): SiteMachine {
  if (!machine || pages.size === 0) throw new Error('No page is open.')
  return machine
}

/** Asks anew for each connection, since an ssh may have ended. One that runs is shared. */
async function hold(network: Network, name: string, opening: Promise<SiteWay>): Promise<number> {
  const { ways, pages } = network
  const way = await opening
  const earlier = ways.get(name)
  ways.delete(name)
  ways.set(name, way)
  earlier?.release()
  const [oldest] = ways.keys()
  if (pages.size === 0 || ways.size > MOST_PORTS) {
    ways.get(oldest!)?.release()
    ways.delete(oldest!)
  }
  return way.port
}
