/*
 * Runs the service's command line as real processes: installing, updating, ending, bridging and
 * starting it. The tests on working installations get theirs from `installService` and act through
 * the functions it returns. Those on refusals and failed starts call the carried program directly
 * in a home folder of their own and check its exit status and error text.
 */
import { spawn, spawnSync } from 'node:child_process'
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { Duplex } from 'node:stream'
import { expect, onTestFinished, test } from 'vitest'
import { serviceLocations } from '../../src/domain/service/service-locations'
import { createServiceClient } from '../../src/infrastructure/service-client/service-client'
import { resolveProtocolSchemaPath } from '../../src/infrastructure/wire/wire-message'
import { servicePaths } from '../../src/service/service-paths'
import { testEnvironment } from '../../src/service/testing/test-environment'
import { processesWith } from '../driver/processes'
import { CARRIED_KEEPER, CARRIED_SERVICE, installService } from './installed-service'

test('a client can reach the service over the standard streams of its bridge, also a stopped one', async () => {
  // `connect` reaches the service without the bridge, so it can show below whether the service
  // runs.
  const { home, terminate, connect } = await installService()
  const command = [join(home, '.local/bin/quilfen-service'), ['bridge', '--stdio']] as const
  const bridge = spawn(...command, { env: testEnvironment(home) })
  const client = createServiceClient(resolveProtocolSchemaPath(), { attachmentId: 'a', deviceId: 'a' })
  await client.connectStream(Duplex.from({ readable: bridge.stdout, writable: bridge.stdin }), '0.5.70')
  expect((await client.createTemporaryTab()).panes.length).toBe(1)
  // Listens before the client closes, so the exit cannot be missed. Closing the client must end
  // the bridge.
  const ended = new Promise(resolve => bridge.on('exit', resolve))
  client.close()
  await ended

  await terminate()
  // Without input the bridge ends at once, but it must have started the stopped service on the
  // way, or the connection below would fail.
  expect(spawnSync(...command, { env: testEnvironment(home) }).status).toBe(0)
  await connect('a')
})

test('the same build is copied again only to repair it, and what a killed installation has left goes', async () => {
  const { home, installAgain, probe } = await installService()
  const { service, builds, current } = serviceLocations(home, process.platform === 'darwin')
  // The inode stays the same only if the file is not replaced, which shows that a healthy build is
  // left in place.
  const { ino } = statSync(service)
  // What an installation killed halfway would leave behind; the next one must remove it.
  const left = join(builds, '0123456789abcdef.unfinished')
  mkdirSync(left)
  await installAgain()
  expect([statSync(service).ino, existsSync(left)]).toEqual([ino, false])

  // Takes the right to execute and turns both links into real copies of what they point to.
  const loseRightsAndLinks = () => {
    chmodSync(service, 0o644)
    // As by a copy of the home folder that follows them.
    for (const link of [current, join(home, '.local/bin/quilfen-service')]) {
      cpSync(link, `${link}.copy`, { recursive: true, dereference: true })
      rmSync(link)
      renameSync(`${link}.copy`, link)
    }
  }
  // The second damage is done to what the first repair has produced. Each time the service must
  // answer the probe with its build.
  for (const damage of [() => writeFileSync(service, 'damaged'), loseRightsAndLinks]) {
    damage()
    await installAgain()
    expect(await probe()).toHaveProperty('build')
  }
})

test('installations at the same time take turns, and count no process of another user', async () => {
  const { home, installAgain, installOtherBuild, connect } = await installService()
  // Only root can start a process as another user, so this part is left out for others.
  if (process.getuid!() === 0) {
    const { builds } = serviceLocations(home, false)
    // Looks like a running service of this home by its command line alone, while it belongs to
    // someone else.
    const forged = spawn('sleep', ['60'], {
      argv0: `${builds}/x/quilfen-service.js run`,
      uid: 65534,
      cwd: '/',
    })
    onTestFinished(() => {
      // Still null when no signal has ended the process, so no installation has killed it.
      expect(forged.signalCode).toBeNull()
      forged.kill()
    })
  }
  // Their order is open, so the test asks only that a working service is left, not which build it
  // is.
  await Promise.all([installOtherBuild(), installAgain(), installAgain()])
  expect((await (await connect('a')).createTemporaryTab()).panes.length).toBe(1)
})

test('an update and the end reach what runs, whatever way leads to the home of an account without a record, and whatever its Node.js is told', async () => {
  // Returns a way to the home through a symbolic link, with a space in it and a slash at the end.
  const byDetour = (folder: string) => {
    mkdirSync(join(folder, 'home'))
    symlinkSync('home', join(folder, 'a link'))
    return `${folder}/a link/`
  }
  // Marks processes that have received the user's option. Node.js refuses to start with an option
  // it does not know, so the service's own processes must run without it.
  const forNode = 'NODE_OPTIONS=--of-another-version'
  const { home, installOtherBuild, connect, terminate } = await installService(undefined, byDetour, {
    NODE_OPTIONS: '--of-another-version',
    LD_PRELOAD: 'libnss_wrapper.so',
    NSS_WRAPPER_PASSWD: '/dev/null',
    NSS_WRAPPER_GROUP: '/dev/null',
  })
  // Opens a shell, which must get the user's option unchanged while no process named after the
  // service has it.
  await (await connect('a')).createTemporaryTab()
  // The profile of the shell starts others.
  const told = processesWith(forNode).map(({ command }) => command)
  expect(told).toContainEqual(expect.stringMatching(/sh -l$/))
  expect(told.join('\n')).not.toContain('quilfen-')
  await installOtherBuild()
  // A search loads its program only now, from the folder that the service runs in.
  expect(await (await connect('a')).searchFiles(home, '.stand-ins', false)).toHaveProperty('entries')
  await terminate()
  // Finds whatever still runs with this home in its environment, however it was started.
  expect(processesWith(`HOME=${home}`)).toEqual([])
})

test('the service of another machine with the same home folder is left alone', async () => {
  const { home, connect, installAgain, terminate } = await installService()
  const client = await connect('a')
  const { machine, socket } = servicePaths(home)
  // The service goes on running, but its home now claims to belong to another machine.
  writeFileSync(machine, 'another')
  // As it looks from here.
  rmSync(socket)
  const refusal = 'The service of this home folder runs on another'
  for (const change of [installAgain, terminate]) await expect(change()).rejects.toThrow(refusal)
  // The client connected earlier still gets an answer, so the refused changes have not touched the
  // running service.
  await client.getServiceSettings()
  const bridge = runCarried(home, 'bridge', '--stdio')
  expect(bridge).toMatchObject({ status: 1, stderr: expect.stringMatching(`^${refusal}`) })
  // Unlike the bridge, `run` ends with status 0 here, though with the same reason.
  expect(runCarried(home, 'run')).toMatchObject({ status: 0, stderr: expect.stringContaining(refusal) })
  // As long as the file names another machine, ending the service is refused, as the loop above
  // shows.
  rmSync(machine)
})

test('a bridge without a service says so in the words that clients wait for', () => {
  const { stdout, stderr, status } = runCarried(freshHome(), 'bridge', '--stdio')
  // Nothing may appear on standard output, which carries the messages of the protocol; the reason
  // goes to standard error.
  expect({ stdout, status }).toEqual({ stdout: '', status: 1 })
  expect(stderr).toMatch(/^connect service socket: .*ENOENT/)
})

test('a service that cannot start says why and ends', () => {
  const home = freshHome()
  const { dataFolder } = serviceLocations(home, process.platform === 'darwin')
  mkdirSync(dataFolder, { recursive: true })
  // A file stands where the service needs a folder, so creating the folder fails with EEXIST.
  writeFileSync(join(dataFolder, 'state'), 'A file in the place of the folder')
  const { stderr, status } = runCarried(home, 'run')
  expect({ stderr, status }).toEqual({ stderr: expect.stringContaining('EEXIST'), status: 1 })
})

test('a home folder whose socket could never be opened is refused before anything changes', () => {
  // `/tmp/q-` with its six random characters, a slash and 60 more make 74 characters before the
  // path of the socket goes on. Systems allow a socket path only about a hundred.
  const home = join(freshHome(), 'x'.repeat(60))
  mkdirSync(home)
  const { stdout, stderr, status } = runCarried(home, 'install-user-service', CARRIED_KEEPER)
  expect({ stdout, status }).toEqual({ stdout: '', status: 1 })
  expect(stderr).toContain('too long')
})

function freshHome(): string {
  const home = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(home, { recursive: true }))
  return home
}

/**
 * Waits until the program has ended, so it suits only calls that end by themselves: a service that
 * did start with `run` would hold up the test.
 */
function runCarried(home: string, ...words: string[]) {
  return spawnSync(CARRIED_SERVICE, words, { env: testEnvironment(home), encoding: 'utf8' })
}
