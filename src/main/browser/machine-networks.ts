import type { AppWindow } from '../../shell/app-window'
import { partition } from '../../shell/partitions'

/** A SOCKS proxy of this computer that leads into a machine's network. */
interface MachineProxy {
  port: number
  release(): void
}

/** Nothing when the window shows this computer. */
type OpenMachineProxy = (window: AppWindow) => Promise<MachineProxy | null>

interface Network {
  users: number
  proxy?: MachineProxy
  /** All changes of one partition's route run one after another. */
  lastChange: Promise<unknown>
}

/** Which partitions browse through a machine. Each uses one proxy, for as long as it has a page. */
export class MachineNetworks {
  private readonly networks = new Map<string, Network>()

  constructor(private readonly openProxy: OpenMachineProxy) {}

  /** Settles when nothing of the partition can leave through this computer's network any more. */
  attach(name: string, window: AppWindow): Promise<void> {
    return this.change(name, async network => {
      if (!network.proxy) {
        const proxy = await this.openProxy(window)
        if (!proxy) throw new Error('This window is not connected to another machine.')
        try {
          await partition(name).route(proxy.port)
        } catch (error) {
          proxy.release()
          throw error
        }
        network.proxy = proxy
      }
      network.users += 1
    })
  }

  /** Ends one use. The last one leads the partition back to direct connections. */
  detach(name: string): Promise<void> {
    return this.change(name, async network => {
      network.users -= 1
      if (network.users > 0) return
      const { proxy } = network
      network.proxy = undefined
      await partition(name).route(null)
      proxy?.release()
    })
  }

  /** Settles when the partition has the route that was last asked for. */
  async settled(name: string): Promise<void> {
    await this.networks.get(name)?.lastChange
  }

  private change(name: string, work: (network: Network) => Promise<void>): Promise<void> {
    const network = this.networks.get(name) ?? { users: 0, lastChange: Promise.resolve() }
    this.networks.set(name, network)
    const change = network.lastChange.then(() => work(network))
    network.lastChange = change.catch(() => {})
    return change
  }
}
