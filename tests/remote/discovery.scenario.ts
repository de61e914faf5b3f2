/*
 * Installs real services inside a private network and looks for them with the discovery code,
 * built for Node.js. A small program plays the SSH server, as discovery should report a service
 * only if its port leads to one. Two services that must stay hidden are installed first, then one
 * that must be found. Programs run through the wrapper of the network, so announcements and
 * searches meet there.
 */
import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { userInfo } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { expect, onTestFinished, test } from 'vitest'
import { PROTOCOL_MAJOR } from '../../src/infrastructure/wire/protocol-versions'
import { servicePaths } from '../../src/service/service-paths'
import { endProcesses, processesWith } from '../driver/processes'
import { startPrivateNetwork } from './private-network'

const PROGRAMS = join(process.cwd(), 'dist/resources/service/Quillfen Service.app/Contents/MacOS')
const SSH_PORT = 2222
/**
 * Sends the first line of an SSH server and hangs up. It prints "up" once it listens, which is
 * what the test waits for.
 */
const GREETER = `require('net').createServer(socket => socket.on('error', () => {}).end('SSH-2.0-test\\r\\n'))
  .listen(${SSH_PORT}, '127.0.0.1', () => console.log('up'))`

test('a service is found with the port of the SSH server that leads to it, and no other is', async ({
  skip,
}) => {
  const network = await startPrivateNetwork()
  if (!network) return skip('This account may not make a network of its own.')
  const folder = mkdtempSync('/tmp/q-')
  // The folder's name in the environment marks what is started here, so services that outlive
  // their installer can still be found and ended.
  const env = { PATH: '/usr/bin:/bin', QUILLFEN_TEST_RUN: folder }
  onTestFinished(async () => {
    await endProcesses(() => processesWith(`QUILLFEN_TEST_RUN=${folder}`))
    network.stop()
    rmSync(folder, { recursive: true })
  })
  // The first word of the wrapper is the program to run, and the others have to come before the
  // path of Node.js.
  const [enter, ...entering] = network.wrapper
  const node = [...entering, process.execPath]
  const run = (words: string[], variables = {}) =>
    promisify(execFile)(enter, [...node, ...words], { env: { ...env, ...variables } })
  // `SSH_CONNECTION` holds the client's address and port and then the server's, so the last number
  // is the SSH port by which the user seems to have come. Each service has a home of its own and
  // can be installed beside the others.
  const install = (home: string, port: number, QUILFEN_ANNOUNCE: string) =>
    run(
      [
        join(PROGRAMS, 'quilfen-service-files/quilfen-service.js'),
        'install-user-service',
        join(PROGRAMS, 'quilfen-session-keeper'),
      ],
      { HOME: join(folder, home), SSH_CONNECTION: `10.0.0.2 50000 10.0.0.1 ${port}`, QUILFEN_ANNOUNCE },
    )
  const browser = join(folder, 'browser')
  const build = `import('./scripts/build-node-program.mjs').then(({ buildNodeProgram }) =>
    buildNodeProgram('src/infrastructure/discovery/discover-services.ts', '${browser}'))`
  const pass = `import('${browser}/discover-services.js')
    .then(({ discoverBonjourServices }) => discoverBonjourServices())
    .then(services => console.log(JSON.stringify(services)))`
  const discover = async () => JSON.parse((await run(['-e', pass])).stdout)

  // Without this file Node.js would take the built `.js` files in the folder for CommonJS.
  writeFileSync(join(folder, 'package.json'), '{"type":"module"}')
  await once(spawn(enter, [...node, '-e', GREETER], { env }).stdout, 'data')
  // One service announces itself with port 2223, where nothing answers, and the other has the
  // right port but an empty `QUILFEN_ANNOUNCE`. Each fails a single condition, so the empty result
  // tests both.
  await Promise.all([run(['-e', build]), install('no-server', 2223, '1'), install('elsewhere', SSH_PORT, '')])
  expect(await discover()).toEqual([])

  // It announces itself only after it has begun to serve.
  await install('found', SSH_PORT, '1')
  // The list must hold exactly this entry, so the two services from before still have to be
  // missing. Dots in the user name become hyphens: "a.b" is announced as "a-b@" and more.
  await expect.poll(discover).toEqual([
    {
      interface: 0,
      domain: 'local.',
      name: expect.stringContaining(`${userInfo().username.replaceAll('.', '-')}@`),
      hostname: expect.stringMatching(/^[\d.]+$|\.local$/),
      port: SSH_PORT,
      serviceId: readFileSync(servicePaths(join(folder, 'found')).serviceId, 'utf8'),
      protocolMajor: PROTOCOL_MAJOR,
    },
  ])
})
