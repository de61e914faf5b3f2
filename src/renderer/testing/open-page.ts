import { onTestFinished, vi } from 'vitest'
import type { Quilfen } from '../../bridges/quilfen'
import type { ConnectedMachine } from '../../domain/machines/connecting'
import type { ServiceEvent } from '../../domain/service/service-event'
import { routeServiceEvent } from '../app/startup/route-service-event'
import { VIEW_KINDS } from '../app/workbench/view-kind-list'
import { keepBrowserTabs } from '../features/browser/tabs/keep-browser-tabs'
import { keepDocuments } from '../features/documents/keep-documents'
import { typeIntoPane } from '../model/leases/tab-control'
import { keepPanes } from '../model/panes/keep-panes'
import { resetFeatureStores } from '../model/state/feature-store'
import { initialShellState } from '../model/state/shell-state'
import { shell } from '../model/state/shell-store'
import { keepViewKinds } from '../model/views/view-kinds'

interface ServiceBridges {
  home: string
  agent(name: string): { path: string; started: Promise<ReplayedAgent> }
  connect(computer: string): Promise<{
    ask(member: string, ...words: unknown[]): Promise<unknown>
    onEvent(listener: (event: ServiceEvent) => void): void
    cutLineBehindInput(): void
  }>
}

export interface ReplayedAgent {
  say(output: string): void
  heard(): string
  exit(): void
}

// Not a plain import, since its types need those of Node, which pages must not see.
const bridges = new URL('../../../tests/window/service-bridges.ts', import.meta.url).pathname
const { startServiceBridges }: { startServiceBridges(): Promise<ServiceBridges> } = await import(bridges)

// What waits for keys that Chromium holds back may ask it only after the test.
Object.defineProperty(globalThis, 'navigator', {
  value: { platform: '', permissions: { query: async () => ({}) } },
  configurable: true,
  writable: true,
})

/** Lets the page's modules run without a window, connected to a real service that other computers use, too. */
export async function openPage(kinds = VIEW_KINDS) {
  const service = await startServiceBridges()
  const requests: string[] = []
  const toasts: string[] = []
  const own = await service.connect('this computer')
  const quilfen = bridge((member, ...words) => {
    requests.push(member)
    return own.ask(member, ...words)
  })
  vi.stubGlobal('quilfen', quilfen)
  vi.stubGlobal('requestAnimationFrame', () => 0)
  vi.stubGlobal('addEventListener', () => {})
  vi.stubGlobal('removeEventListener', () => {})
  vi.stubGlobal('dispatchEvent', ({ detail }: CustomEvent) =>
    toasts.push(`${detail.title}: ${detail.detail}`),
  )

  shell.setState(initialShellState(), true)
  resetFeatureStores()
  onTestFinished(keepViewKinds(kinds))
  onTestFinished(keepPanes())
  onTestFinished(keepBrowserTabs())
  onTestFinished(keepDocuments())
  own.onEvent(routeServiceEvent)
  const connect = async () => {
    const { identity, snapshot } = (await quilfen.connectLocal()) as ConnectedMachine
    shell.setState({ connectionState: 'connected', serviceIdentity: identity, snapshot })
  }
  await connect()

  return {
    connect,
    cutLineBehindInput: own.cutLineBehindInput,
    /** How often the page has sent this request. */
    count: (member: keyof Quilfen) => requests.filter(request => request === member).length,
    toasts,
    home: service.home,
    quilfen,
    /** Writes a program that takes an agent's part, for whoever starts it. */
    agentProgram: (name: string) => service.agent(name),
    /** Starts an agent in a pane. It says and hears what the test wants. */
    async startAgent(tabId: string, paneId: string, kind = 'codex'): Promise<ReplayedAgent> {
      const { path, started } = service.agent(kind)
      await typeIntoPane(tabId, paneId, `${path}\n`)
      return started
    },
    async anotherComputer(): Promise<{ quilfen: Quilfen; events: ServiceEvent[] }> {
      const other = await service.connect('another computer')
      const events: ServiceEvent[] = []
      other.onEvent(event => events.push(event))
      return { quilfen: bridge(other.ask), events }
    },
  }
}

function bridge(ask: (member: string, ...words: unknown[]) => Promise<unknown>): Quilfen {
  return new Proxy({} as Quilfen, {
    get: (members, member: string) =>
      Reflect.get(members, member) ?? ((...words: unknown[]) => ask(member, ...words)),
  })
}
