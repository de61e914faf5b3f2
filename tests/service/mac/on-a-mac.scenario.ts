/*
 * Runs the service as on a Mac, with launchd and mount replaced by the programs in this folder. A
 * changed copy of the resources makes each service program load the module that pretends the
 * platform, and files in the .launchd folder decide how the replaced launchctl behaves. The
 * scenarios then follow one service through installation, update, login and termination, and look
 * at real processes and files to see what is left. They read /proc, so they need Linux beneath.
 */
import { spawnSync } from 'node:child_process'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  readlinkSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { NO_KEYCHAIN } from '../../../src/domain/browser/continuation-unavailable'
import { serviceLocations } from '../../../src/domain/service/service-locations'
import { servicePaths } from '../../../src/service/service-paths'
import { processesWith } from '../../driver/processes'
import { installService, RESOURCES, SERVICE } from '../installed-service'

const AS_ON_A_MAC = join(import.meta.dirname, 'as-on-a-mac.mjs')

// Each row gives the facts laid down for launchctl, the domains in which the agent must end up,
// and what the snapshot says about continuing in a browser.
test.each([
  ['with a desktop', ['desktop'], ['gui'], ''],
  ['that is only reached over SSH', [], ['user'], NO_KEYCHAIN],
])('on a Mac %s one service runs, is updated and ends', async (_, facts, domains, withoutKeychain) => {
  const service = await installOnMac(facts)
  const client = await service.connect('a')
  await client.createTemporaryTab()
  // A network drive may have gone, and would keep the question.
  expect((await client.getSystemDetails()).disks.map(({ mountPoint }) => mountPoint)).toEqual(['/'])
  const keepers = service.running('/run-keeper.js ')
  expect(keepers).toHaveLength(1)

  await service.installOtherBuild()
  expect(service.running('/quilfen-service.js run')).toHaveLength(1)
  const snapshot = await (await service.connect('b')).getSnapshot()
  expect(snapshot.temporaryTabs).toHaveLength(1)
  expect(snapshot.browserContinuationUnavailable).toBe(withoutKeychain)
  // Whole entries are compared, process number included, so this fails if the update replaced the
  // keeper by another one.
  expect(service.running('/run-keeper.js ')).toEqual(keepers)
  // A login offers the agent to both domains. It must still be found only in the expected one, as
  // its text fits a single kind of session.
  service.logIn()
  expect(service.domains()).toEqual(domains)
  // Access to files is granted to this program at this place, and a running one loses it with its file.
  for (const { pid, command } of service.running('.js ')) {
    expect(readlinkSync(`/proc/${pid}/exe`)).toBe(serviceLocations(service.home, true).node)
    // What `pkill -f node` would end.
    expect(command).not.toContain('node')
  }

  // The complaint is about the file that installOnMac puts among the drafts, and shows that the
  // log is written.
  expect(readFileSync(servicePaths(service.home).log, 'utf8')).toContain('Cannot remove a draft')

  await service.terminate()
  expect(service.running('')).toEqual([])
})

test('on a Mac whose launchd refuses or gets no agents the service runs without it', async () => {
  // The desktop is there, so launchctl gets as far as bootstrap, and the other fact makes that
  // fail each time.
  const service = await installOnMac(['desktop', 'refusing'])
  await (await service.connect('a')).createTemporaryTab()
  expect(service.domains()).toEqual([])

  // As good as one that belongs to root, which other installers leave behind.
  const agents = join(service.home, 'Library/LaunchAgents')
  rmSync(agents, { recursive: true })
  symlinkSync('/nowhere', agents)
  await service.installOtherBuild()
  await (await service.connect('b')).createTemporaryTab()
  await service.terminate()
  expect(service.running('')).toEqual([])
})

async function installOnMac(facts: string[]) {
  const prepare = (home: string) => {
    mkdirSync(join(home, '.launchd'))
    for (const fact of facts) writeFileSync(join(home, '.launchd', fact), '')
    // Something for the service to complain of.
    const drafts = join(servicePaths(home).state, 'drafts')
    mkdirSync(drafts, { recursive: true })
    writeFileSync(join(drafts, 'no-link'), '')
  }
  // The launcher is changed below, so it must be a copy: the built resources serve other scenarios
  // as well.
  const resources = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(resources, { recursive: true }))
  cpSync(RESOURCES, resources, { recursive: true, verbatimSymlinks: true })
  const launcher = readFileSync(join(resources, SERVICE), 'utf8')
  // In the replacement, $& stands for the text that was found, so the line becomes exec "$node"
  // --import followed by the path of the module.
  writeFileSync(join(resources, SERVICE), launcher.replace('exec "$node"', `$& --import ${AS_ON_A_MAC}`))
  // installOtherBuild copies from these resources too, so the updated service also takes the
  // machine for a Mac.
  const service = await installService(prepare, undefined, {}, resources)
  const { home } = service
  return {
    ...service,
    running: (program: string) =>
      processesWith(`HOME=${home}`).filter(({ command }) => command.includes(program)),
    /** At every login, launchd loads an agent wherever that is meant to be. */
    logIn() {
      const plist = join(home, 'Library/LaunchAgents/quilfen.service.plist')
      for (const domain of ['user/0', 'gui/0']) {
        // The outcome is not looked at, since a refusal is normal here: one domain does not fit,
        // and the other may hold the agent already.
        spawnSync(join(import.meta.dirname, 'launchctl.mjs'), ['bootstrap', domain, plist], {
          env: { ...process.env, HOME: home },
        })
      }
    },
    // Reads the files in which launchctl keeps its agents, such as gui-quilfen.service.
    domains: () =>
      ['gui', 'user'].filter(domain => existsSync(join(home, `.launchd/${domain}-quilfen.service`))),
  }
}
