import { join } from 'node:path'
import type { ServiceIdentity } from '../../src/domain/machines/connecting'
import type { ServiceEvent } from '../../src/domain/service/service-event'
import { agentRequests } from '../../src/main/agents/agent-requests'
import { browserRequests } from '../../src/main/browser/browser-requests'
import { DocumentRecoveryStore } from '../../src/main/documents/document-recovery-store'
import { documentRequests } from '../../src/main/documents/document-requests'
import { fileRequests } from '../../src/main/files/file-requests'
import { gitRequests } from '../../src/main/git/git-requests'
import { SharedConnections } from '../../src/main/machines/shared-connections'
import { PromptTurns } from '../../src/main/reviews/prompt-turns'
import { reviewRequests } from '../../src/main/reviews/review-requests'
import { UnsentRecords } from '../../src/main/reviews/unsent-records'
import { terminalRequests } from '../../src/main/terminals/terminal-requests'
import { standInWindow } from '../../src/main/testing/stand-in-window'
import { workspaceRequests } from '../../src/main/workspaces/workspace-requests'
import { writeReplayedAgent } from '../../src/service/agents/testing/replayed-agent'
import { startTestService } from '../../src/service/testing/test-service'

/** A real service, and for each computer a bridge to it that leads through the core's own handlers. */
export async function startServiceBridges() {
  const service = await startTestService()
  return {
    home: service.home,
    /** A program with an agent's name, which says what the test wants. */
    agent: (name: string) => writeReplayedAgent(service.home, name),
    async connect(computer: string) {
      const connections = new SharedConnections()
      const { caller } = standInWindow(1)
      const listeners: ((event: ServiceEvent) => void)[] = []
      // Can be asked for again by a test. It takes the client that is already there, or else
      // connects a new one, and reads a fresh snapshot each time.
      const connectLocal = async () => {
        const client = connections.get('local')?.client ?? (await service.connect(computer))
        const snapshot = await client.getSnapshot()
        // Only `serviceId` is filled in. The cast hides this from the compiler, so code that reads
        // another field of the identity gets `undefined`.
        const identity = { serviceId: snapshot.serviceId } as ServiceIdentity
        // A client is registered and listened to once. Doing this at each call would deliver every
        // event several times.
        if (!connections.get('local')) {
          connections.set({ key: 'local', client, identity })
          connections.activate(caller.window, 'local')
          client.on('event', event => {
            for (const listener of listeners) listener(event)
          })
        }
        return { identity, snapshot }
      }
      // Connects before the bridge is handed out, so the first `ask` already finds an active
      // client.
      await connectLocal()

      // Later entries win over earlier ones of the same name, so the four at the end must stay
      // there. The recovery file and the folder of unsent records carry the computer's name: two
      // bridges of one name share them. The browser handlers get `undefined` for two of their
      // arguments, so members that need those cannot be asked for here.
      const handlers: Record<string, (from: typeof caller, ...words: unknown[]) => unknown> = {
        ...workspaceRequests(connections),
        ...terminalRequests(connections),
        ...gitRequests(connections),
        ...agentRequests(connections),
        ...fileRequests(connections),
        ...documentRequests(new DocumentRecoveryStore(join(service.home, `${computer}.json`))),
        ...reviewRequests(new UnsentRecords(join(service.home, computer)), new PromptTurns()),
        ...browserRequests(connections, undefined as never, '', undefined as never),
        destroyBrowserView: () => undefined,
        getSnapshot: () => connections.require(caller).client.getSnapshot(),
        connectLocal,
        showMachine: () => undefined,
      }
      return {
        // Refusals reach a page as rejections.
        ask: async (member: string, ...words: unknown[]) => handlers[member]!(caller, ...words),
        // Listeners belong to the bridge and not to a client, so they also hear a client that is
        // connected later. None can be taken off again.
        onEvent: (listener: (event: ServiceEvent) => void) => void listeners.push(listener),
        /** The machine gets what is typed next, and is lost then. */
        cutLineBehindInput() {
          // Needs a live connection, and changes that one client for good; a client connected
          // afterwards is untouched.
          const { client } = connections.get('local')!
          const { sendInput } = client
          // The input is awaited before the line is given up, so it has gone through. If sending
          // fails, the error reaches the caller and the line is not cut.
          client.sendInput = async (...input) => {
            await sendInput(...input)
            client.abandonOffline()
          }
        },
      }
    },
  }
}
