import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createConnection } from 'node:net'
import { onTestFinished, vi } from 'vitest'
import { connectClient } from '../../infrastructure/testing/connect-client'
import { WirePeer } from '../../infrastructure/testing/wire-peer'
import { connectKeeper } from '../keeper/link/connect-keeper'
import { startKeeper } from '../keeper/start-keeper'
import { startService } from '../service'
import { servicePaths } from '../service-paths'
import { reachKeeper } from '../terminals/reach-keeper'
import type { KeeperAccess } from '../terminals/terminals'
import { testEnvironment } from './test-environment'

/** A service and a session keeper of their own, for a fresh home folder. */
export async function startTestService(variables: Record<string, string> = {}) {
  // Short, since the path of a socket must not be long.
  const home = mkdtempSync('/tmp/q-')
  const paths = servicePaths(home)
  const keeper = () => connectKeeper(paths.keeperSocket)
  const reached: ReturnType<KeeperAccess['reach']>[] = []
  const access: KeeperAccess = {
    reach() {
      const link = reachKeeper(keeper, async () => void (await startKeeper(paths.keeperSocket)))
      reached.push(link)
      return link
    },
    isOfThisBuild: () => true,
  }
  // The service runs in the test's own process, and its programs inherit from there.
  for (const [name, value] of Object.entries({ ...testEnvironment(home), ...variables }))
    vi.stubEnv(name, value)
  const start = async () => (await startService(paths, access))!
  let service = await start()
  onTestFinished(async () => {
    // After a short test a service still looks for its keeper, also one from before a restart, and would go on
    // starting new ones.
    await Promise.all(reached)
    await service.close()
    await (await keeper()).terminate()
    vi.unstubAllEnvs()
    rmSync(home, { recursive: true })
  })

  return {
    home,
    paths,
    /** A link of the test's own, to see what the keeper holds. */
    keeper,
    async restart(meanwhile?: () => Promise<void>) {
      await service.close()
      await meanwhile?.()
      service = await start()
    },
    connect: (computer: string) => connectClient(paths.socket, computer),
  }
}

type TestService = Awaited<ReturnType<typeof startTestService>>
export type TestClient = Awaited<ReturnType<TestService['connect']>>

/** What the pane's terminal shows, as its keeper knows it. */
export async function screenOf(service: TestService, paneId: string): Promise<string> {
  const link = await service.keeper()
  const { terminalId } = link.held.find(terminal => terminal.paneId === paneId)!
  return link.text(terminalId, 24)
}

/** A client that says and hears plain records. */
export async function connectPeer(socketPath: string): Promise<WirePeer> {
  const socket = createConnection(socketPath)
  await once(socket, 'connect')
  return new WirePeer(socket)
}
