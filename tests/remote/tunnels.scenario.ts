/*
 * Opens real ssh tunnels to test hosts and checks which local port each route gets, which routes
 * share an ssh process, and what is left when routes close, break or are refused. Each test starts
 * with a new home folder, saved machines, connections and `SSHTunnels`, set up in `beforeEach`. A
 * host has to be saved and its service entered as connected before a route to it can be asked for.
 * Results are read from the list of routes, from pages fetched through them, and from the ssh
 * processes still running, which are recognised by a variable in their environment.
 */
import { EventEmitter, once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer as createWebServer } from 'node:http'
import { connect, createServer } from 'node:net'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, type TestContext, test, vi } from 'vitest'
import type { ConnectionProfile } from '../../src/domain/machines/connection-profile'
import { forwardPort } from '../../src/infrastructure/ssh/ssh-options'
import { openSSHTunnel } from '../../src/infrastructure/ssh/ssh-tunnel'
import { PageRoute } from '../../src/main/browser/page-route'
import type { SavedMachines } from '../../src/main/machines/saved-machines'
import { remoteConnectionKey, SharedConnections } from '../../src/main/machines/shared-connections'
import { SSHTunnels } from '../../src/main/machines/ssh-tunnels'
import { listListeningPorts } from '../../src/service/machine/listening-ports'
import { processesWith } from '../driver/processes'
import { startMachineWithPage } from './machine-with-page'
import { sshClientAccount } from './pretend-account'
import { type SSHHost, startSSHHost } from './ssh-host'
import { dataFolderIn, savedMachinesIn } from './with-servers'

/** Below those that the system hands out by itself. */
const PORT = 20_000 + (process.pid % 10_000)

let home: string
let saved: SavedMachines
let tunnels: SSHTunnels
let connections: SharedConnections

// The tunnels run inside the test process, so their ssh takes its surroundings from this process's
// environment. That is why the account's variables are stubbed here rather than handed over.
beforeEach(() => {
  home = mkdtempSync('/tmp/q-')
  const { environment, sshFolder } = sshClientAccount(home)
  // Only the first ssh gets a port that the user's own configuration asks for.
  writeFileSync(join(sshFolder, 'config'), `LocalForward ${PORT + 10_000} localhost:1`)
  // `QUILLFEN_TEST_RUN` carries the home folder of this one test, so `sshProcesses` finds its own
  // ssh and none that another run has started.
  for (const [name, value] of Object.entries({
    ...environment,
    SSH_AUTH_SOCK: '',
    QUILLFEN_TEST_RUN: home,
  })) {
    vi.stubEnv(name, value)
  }
  saved = savedMachinesIn(home)
  connections = new SharedConnections()
  // Takes the same two objects that `addHost` and `connectService` fill later, so machines added
  // during a test are known to it.
  tunnels = new SSHTunnels(saved, connections)
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

/**
 * Starts a machine that serves `text` as its page at `PORT`. Several can do so at once, as each
 * has a network of its own.
 */
async function addMachine(
  context: TestContext,
  text: string,
  settings?: string[],
): Promise<ConnectionProfile> {
  const machine = await startMachineWithPage(text, PORT, settings)
  // Skipping throws, so the lines below run only with a machine.
  if (!machine) context.skip('This system allows no network namespaces.')
  onTestFinished(() => machine!.stop())
  // The list of ports is given, because the page listens in the network of the machine and not in
  // that of this computer.
  return addHost(machine!.host, text, async () => [PORT])
}

/**
 * Saves the profile together with its override before the service counts as connected. The random
 * `serviceId` keeps machines apart for `siteMachine`, which looks them up by it.
 */
function addHost(host: SSHHost, displayName: string, listPorts = listListeningPorts): ConnectionProfile {
  const profile = host.profile({ displayName, serviceId: crypto.randomUUID() })
  saved.profiles.save(profile)
  saved.overrides.save(host.override(profile))
  connectService(profile, listPorts)
  return profile
}

function connectService(
  { connectionId, serviceId }: ConnectionProfile,
  listPorts = listListeningPorts,
): void {
  const client = Object.assign(new EventEmitter(), { listListeningPorts: listPorts, close() {} })
  connections.set({ key: remoteConnectionKey(connectionId), client, identity: { serviceId } } as never)
}

/**
 * Other programs may inherit the variable too, so the command must also begin with the path of
 * ssh.
 */
const sshProcesses = () =>
  processesWith(`QUILLFEN_TEST_RUN=${home}`).filter(({ command }) => command.startsWith('/usr/bin/ssh '))
/**
 * Throws while the folder does not exist; within `expect.poll` that only means another try.
 */
const leases = () => readdirSync(join(dataFolderIn(home), 'ssh-trust'))
const read = async (url: string) => (await fetch(url)).text()

test('machines that are reached at the same port at once each show their own page, and share nothing', async context => {
  const machines = await Promise.all([addMachine(context, 'one'), addMachine(context, 'two')])
  const routes = await Promise.all(
    machines.map(profile => tunnels.acquirePortForward(profile, '127.0.0.1', PORT)),
  )
  expect(await Promise.all(routes.map(({ url }) => read(url)))).toEqual(['one', 'two'])
  // There other programs of this computer look for their own.
  expect(routes.map(({ localPort }) => localPort)).not.toContain(PORT)

  const one = machines[0]!
  // The awaits in this list run one after the other, so `again` is open before `shared` is asked
  // for.
  const [again, shared] = [
    await tunnels.acquirePortForward(one, '127.0.0.1', PORT),
    await tunnels.openPinnedPortForward(one, '127.0.0.1', PORT),
  ]
  // Asking again for a pinned route gives the one that is open, so the list below still has four
  // entries: two from the start, `again` and `shared`.
  expect((await tunnels.openPinnedPortForward(one, '127.0.0.1', PORT)).id).toBe(shared.id)
  expect(tunnels.portForwards.list()).toHaveLength(4)
  // One process belongs to `two`, so the three routes to `one` get by with two.
  expect(sshProcesses()).toHaveLength(3)
  // Closing the routes that are not pinned must leave the pinned one working at its port.
  for (const { id } of [routes[0]!, again]) tunnels.portForwards.close(id)
  expect(shared.localPort).toBe(PORT)
  expect(await read(shared.url)).toBe('one')
  tunnels.portForwards.close(shared.id)
  // What remains is the process of `two`, whose route stays open until it is killed at the end.
  await expect.poll(sshProcesses).toHaveLength(1)

  // A link is clicked again before the first click has shown anything.
  const clicks = [1, 2].map(() => tunnels.openPinnedPortForward(one, '127.0.0.1', PORT))
  const [first, second] = await Promise.all(clicks)
  // Both clicks get the same route although neither had finished when the other began. Closing it
  // once must then end its ssh, so the second click may leave nothing behind.
  expect(second).toEqual(first)
  tunnels.portForwards.close(first!.id)
  await expect.poll(sshProcesses).toHaveLength(1)

  // While ssh logs in, another program takes the port.
  const thief = createServer()
  onTestFinished(() => void thief.close())
  // The callback gets the chosen port before ssh is started with it, which is the moment for
  // `thief` to take it. The tunnel must reject, and the failed ssh must be gone as well.
  const robbed = openSSHTunnel(one, await saved.preparePinnedSSH(one), port => {
    thief.listen(port, '127.0.0.1')
    return forwardPort(port, '127.0.0.1', PORT)
  })
  await expect(robbed).rejects.toThrow('SSH port forward did not become ready.')
  await expect.poll(sshProcesses).toHaveLength(1)

  // Only the ssh of `two` is left. When it dies by itself, its route has to leave the list, and no
  // trust file of either machine may remain.
  process.kill(sshProcesses()[0]!.pid)
  await expect.poll(() => tunnels.portForwards.list()).toEqual([])
  await expect.poll(leases).toEqual([])
})

test('a page’s way comes back with the line, although a busy server refuses it at first', async () => {
  const host = await startSSHHost()
  onTestFinished(() => host.stop())
  const profile = addHost(host, 'busy')
  const way = new PageRoute(tunnels, profile.serviceId)
  const follow = () => way.follow(`http://localhost:${PORT}/`)
  // `follow` answers true when it has opened a way and false when the way already stands.
  expect([await follow(), await follow()]).toEqual([true, false])

  host.cut()
  // Waits until the old route is gone, so that the next `follow` has to open a new one and meets
  // the refusals set below.
  await expect.poll(() => tunnels.portForwards.list()).toEqual([])
  host.dropped = [0, 1, 2, 3, 4, 5, 6]
  expect(await follow()).toBe(true)
  // Ending the page's way must be enough to end ssh; nothing else closes the route here.
  way.end()
  await expect.poll(sshProcesses).toEqual([])
})

test('routes that the user has opened come back at their ports with the line, unless they are closed meanwhile', async () => {
  const host = await startSSHHost()
  onTestFinished(() => host.stop())
  const profile = addHost(host, 'far', async () => [])
  const open = (port: number) => tunnels.openPinnedPortForward(profile, '127.0.0.1', port)
  const [kept, closed] = [await open(PORT), await open(PORT + 1)]
  const routes = () => tunnels.portForwards.list()
  // Takes away the service connection first, so the routes have to come back without it.
  connections.disconnect(remoteConnectionKey(profile.connectionId))
  host.cut()
  await expect.poll(routes).toEqual([])
  // At this point the list is empty and both routes wait to return. Closing one by its old id must
  // still reach it, so only `kept` comes back, equal to what it was before, id and port included.
  tunnels.portForwards.close(closed.id)
  // No window shows the machine, but another browser may show the page.
  await expect.poll(routes).toEqual([kept])

  // A second cut shows that a route which has come back once does so again.
  host.cut()
  await expect.poll(routes).toEqual([])
  await expect.poll(routes).toEqual([kept])
  // Ends a route that would otherwise keep returning.
  tunnels.closeForProfile(profile.connectionId)
  await expect.poll(sshProcesses).toEqual([])
})

test('a route says that the server does not allow it, and is opened anew once that does', async () => {
  const forbidding = 'AllowTcpForwarding no'
  const host = await startSSHHost({ settings: [forbidding] })
  onTestFinished(() => host.stop())
  // The host runs on this computer, so the page that the route leads to can listen here.
  const page = createWebServer((_, answer) => answer.end('allowed')).listen(PORT, '127.0.0.1')
  onTestFinished(() => void page.close())
  const profile = addHost(host, 'strict')
  const open = () => tunnels.openPinnedPortForward(profile, '127.0.0.1', PORT)
  // The route opens all the same; the refusal shows only when something is sent through it. That
  // is why the list is polled for `isForbidden` after the failed read.
  await expect(read((await open()).url)).rejects.toThrow()
  await expect.poll(() => tunnels.portForwards.list()).toMatchObject([{ isForbidden: true }])

  const settings = join(host.folder, 'config')
  writeFileSync(settings, readFileSync(settings, 'utf8').replace(forbidding, ''))
  // The route must have been replaced, as the forbidden one would fail again. The list still holds
  // a single entry.
  expect(await read((await open()).url)).toBe('allowed')
  expect(tunnels.portForwards.list()).toMatchObject([{ isForbidden: false }])
  tunnels.closeForProfile(profile.connectionId)
})

test('a route to this very computer leaves the port to the program that it is for', async () => {
  const host = await startSSHHost()
  onTestFinished(() => host.stop())
  const profile = addHost(host, 'own')
  // Asks for the very local port that the program needs, so the route has to go against this
  // preference.
  const localPortPreferences = { [`127.0.0.1:${PORT}`]: PORT }
  saved.overrides.save({ ...host.override(profile), localPortPreferences })
  const { url } = await tunnels.openPinnedPortForward(profile, '127.0.0.1', PORT)
  const page = createWebServer((_, answer) => answer.end('own')).listen(PORT, '127.0.0.1')
  onTestFinished(() => void page.close())
  // If the route held the port, listening would fail, and `once` rejects on an error event, so the
  // test would end here.
  await once(page, 'listening')
  expect(await read(url)).toBe('own')
  tunnels.closeForProfile(profile.connectionId)
})

test('a machine that is forgotten while a route to it opens gets none', async context => {
  const profile = await addMachine(context, 'one')
  // Neither opening is awaited, so both are still under way when the machine is forgotten on the
  // next line.
  const opening = [tunnels.acquirePortForward(profile, '127.0.0.1', PORT), openNetwork(profile)]
  tunnels.closeForProfile(profile.connectionId)
  const forgotten = expect.stringContaining('The connection closed while the browser route was opening.')
  // Waits for both to settle, so that one which wrongly succeeded shows up too and does not hide
  // behind the other's rejection.
  expect(await Promise.allSettled(opening)).toEqual(
    opening.map(() => ({ status: 'rejected', reason: expect.objectContaining({ message: forgotten }) })),
  )
  expect(tunnels.portForwards.list()).toEqual([])
  await expect.poll(sshProcesses).toEqual([])
  await expect.poll(leases).toEqual([])
})

test('pages browse through one proxy to names that only the machine knows, or not at all', async context => {
  const inside = await addMachine(context, 'inside')
  const closed = await addMachine(context, 'closed', ['AllowTcpForwarding no'])
  const [first, second] = await Promise.all([openNetwork(inside), openNetwork(inside)])
  expect(await readThrough(first.port, 'intranet.test')).toContain('inside')
  // Two users of the same network share one ssh.
  expect(sshProcesses()).toHaveLength(1)
  first.release()
  // Releasing twice counts once. If it counted twice, the share of `second` would be gone and the
  // read below would fail.
  first.release()
  expect(await readThrough(second.port, 'intranet.test')).toContain('inside')
  second.release()
  await expect.poll(sshProcesses).toEqual([])

  // Opening succeeds although the server forbids forwarding; pages then just get no answer.
  const forbidden = await openNetwork(closed)
  expect(await readThrough(forbidden.port, 'intranet.test')).toBe('')
  tunnels.closeForProfile(closed.connectionId)

  // The fingerprint is replaced by one of the right length: a SHA-256 digest has 43 characters in
  // base64 without padding. The error must carry both the hint about forwarding and the reason
  // from ssh.
  saved.profiles.save({ ...closed, hostKeyFingerprints: [`SHA256:${'z'.repeat(43)}`] })
  await expect(openNetwork(closed)).rejects.toThrow(
    "Could not browse through closed's network. Its SSH server may not allow port forwarding (AllowTcpForwarding). SSH host-key fingerprint mismatch.",
  )
  connections.disconnect(remoteConnectionKey(inside.connectionId))
  await expect(openNetwork(inside)).rejects.toThrow('The machine is not connected.')
})

function openNetwork({ serviceId }: ConnectionProfile) {
  return tunnels.siteMachine(serviceId).openNetwork()
}

/** What a web server answers by way of a SOCKS proxy, which is given the name as it is. */
async function readThrough(proxyPort: number, host: string): Promise<string> {
  const socket = connect(proxyPort, '127.0.0.1')
  // The port as two bytes, high one first: 20300 becomes 79 and 76.
  const port = [PORT >> 8, PORT & 255]
  socket.write(Buffer.from([5, 1, 0]))
  // The length is counted in characters but sent as one byte before the name, so names must be
  // plain ASCII and at most 255 long. Greeting, request and page request are all sent without
  // waiting for replies.
  socket.write(Buffer.from([5, 1, 0, 3, host.length, ...Buffer.from(host), ...port]))
  socket.write(`GET / HTTP/1.0\r\nHost: ${host}\r\n\r\n`)
  // Reads until the other side closes, which a web server does after answering HTTP/1.0.
  const answer = Buffer.concat(await socket.toArray()).toString()
  // Cuts off the proxy's own replies before the page. When no page came, the result is an empty
  // string.
  return /HTTP.*/s.exec(answer)?.[0] ?? ''
}
