/*
 * Runs the functions of the local service against small shell scripts, written where the installed
 * and the carried programs belong, inside a temporary home folder. Each script prints a probe,
 * acts as installer or fails, and the test checks the status or the error that comes of it. The
 * home folder has to be set before the modules under test load. Programs are cleared before each
 * test, so a test writes the ones it needs.
 */
import { chmodSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { versions } from '../../generated/versions'

/**
 * installed-service asks for the home folder while it loads, so HOME has to be changed before
 * that. Otherwise the clearing below would delete the service that is really installed on this
 * computer.
 */
const home = await vi.hoisted(async () => {
  const { mkdtempSync } = await import('node:fs')
  const { tmpdir } = await import('node:os')
  process.env.HOME = mkdtempSync(`${tmpdir()}/quilfen-home-`)
  return process.env.HOME
})

const { installedKeeperPath, installedLocalServicePath } = await import('./installed-service')
const {
  inspectLocalService,
  installLocalServiceForCurrentBuild,
  isServiceOfThisBuild,
  terminateLocalService,
} = await import('./local-service')

/**
 * Not being packaged, this build skips the signature check that a Mac would make of these unsigned
 * scripts.
 */
const build = { packaged: false, resources: join(home, 'resources') }
const carriedService = join(build.resources, 'service/Quillfen Service.app/Contents/MacOS/quilfen-service')
const carriedKeeper = join(build.resources, 'bin/quilfen-session-keeper')

beforeEach(() => {
  for (const path of [installedLocalServicePath, installedKeeperPath, build.resources]) {
    rmSync(path, { recursive: true, force: true })
  }
})
afterAll(() => rmSync(home, { recursive: true }))

function writeProgram(path: string, script: string) {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, `#!/bin/sh\n${script}\n`)
  chmodSync(path, 0o755)
}

/**
 * These numbers have to equal the constants in protocol-versions, and the case of this build fails
 * when one of them moves on.
 */
const probe = {
  productVersion: '0.5.70',
  os: 'linux',
  architecture: 'x86_64',
  protocolMajor: 2,
  protocolMinor: 68,
  keeperProtocol: 14,
  keeperRuntimeLayout: 3,
  agentIntegrationVersion: versions.agentIntegration,
}

/**
 * The warning goes to stderr and must not disturb the reading, as only stdout is parsed. The value
 * may hold no single quote, which would end the shell's string.
 */
const printing = (value: unknown) => `echo 'a warning' >&2; echo '${JSON.stringify(value)}'`

// Only the named fields are compared. JSON.stringify drops fields that are undefined, so such a
// service does not mention them at all; a missing keeperRuntimeLayout is then read as 1. A
// protocolMajor of 2.5 is no integer, which makes the whole probe count as none.
test.each([
  ['this build', probe, { currentVersion: '0.5.70', updateRequired: false, clientUpdateRequired: false }],
  ['another minor', { ...probe, protocolMinor: 67 }, { updateRequired: true }],
  ['no agent integration', { ...probe, agentIntegrationVersion: undefined }, { updateRequired: true }],
  [
    'a newer version',
    { ...probe, productVersion: '0.6.0-beta.1' },
    { updateRequired: false, clientUpdateRequired: true },
  ],
  [
    'a pre-release of this version',
    { ...probe, productVersion: '0.5.70-beta.1' },
    { updateRequired: true, clientUpdateRequired: false },
  ],
  [
    'words for a version',
    { ...probe, productVersion: 'To go on …' },
    { currentVersion: null, updateRequired: true, clientUpdateRequired: false },
  ],
  [
    'keeper files of the first layout',
    { ...probe, os: 'macos', keeperRuntimeLayout: undefined },
    { updateRequired: true, temporaryRuntimeMigrationRequired: true },
  ],
  ['half a protocol', { ...probe, protocolMajor: 2.5 }, { currentVersion: null, updateRequired: true }],
  ['a list', [probe], { currentVersion: null, updateRequired: true }],
])('an installed service with %s', async (_, printed, expected) => {
  writeProgram(installedLocalServicePath, printing(printed))
  // An empty script will do, since the keeper is only looked for and not run.
  writeProgram(installedKeeperPath, '')
  expect(await inspectLocalService('0.5.70')).toMatchObject(expected)
})

test('without a service, or without its keeper, an update is required', async () => {
  expect(await inspectLocalService('0.5.70')).toEqual({
    currentVersion: null,
    targetVersion: '0.5.70',
    updateRequired: true,
    clientUpdateRequired: false,
    temporaryRuntimeMigrationRequired: false,
    currentAgentIntegrationVersion: null,
  })
  // This probe matches in everything, so the missing keeper alone asks for the update.
  writeProgram(installedLocalServicePath, printing(probe))
  expect((await inspectLocalService('0.5.70')).updateRequired).toBe(true)
})

test('installing runs the carried service with the carried keeper', async () => {
  // With nothing installed there is no downgrade to refuse, so the call gets as far as looking for
  // the carried files.
  await expect(installLocalServiceForCurrentBuild(build)).rejects.toThrow('artifacts are missing')
  writeProgram(carriedKeeper, '')
  // Acts as the installer: it copies the keeper from its second argument and writes a new service
  // that prints the probe. The JSON stands between double quotes of the shell here, so its own are
  // escaped.
  writeProgram(
    carriedService,
    `[ "$1" = install-user-service ] || exit 3
    mkdir -p '${dirname(installedLocalServicePath)}' '${dirname(installedKeeperPath)}'
    cp "$2" '${installedKeeperPath}'
    printf '%s\\n' '#!/bin/sh' "echo '${JSON.stringify(probe).replaceAll('"', '\\"')}'" > '${installedLocalServicePath}'
    chmod +x '${installedLocalServicePath}'`,
  )
  expect(await installLocalServiceForCurrentBuild(build)).toMatchObject({
    currentVersion: '0.5.70',
    updateRequired: false,
  })
})

test('a newer service is never replaced', async () => {
  // Nothing is carried here, yet the error speaks of versions: the downgrade is refused before the
  // carried files are looked for.
  writeProgram(installedLocalServicePath, printing({ ...probe, productVersion: '0.5.71' }))
  await expect(installLocalServiceForCurrentBuild(build)).rejects.toThrow(
    'Local service 0.5.71 requires a newer Quillfen client than 0.5.70. Refusing to downgrade the service.',
  )
})

test('a failed command gives its reason, however much it has said', async () => {
  await expect(terminateLocalService(build)).rejects.toThrow('Bundled Quillfen service artifact is missing.')
  // Five million bytes are far above the 64 KiB that are kept. The reason comes first, so it has
  // to survive while the rest is dropped.
  writeProgram(carriedService, 'echo "$1: a terminal still runs"; yes | head -c 5000000; exit 1')
  await expect(terminateLocalService(build)).rejects.toThrow('terminate-user-service: a terminal still runs')
  // The carried service is still there, but the installed one is asked first. It says nothing, so
  // the error falls back to the status.
  writeProgram(installedLocalServicePath, 'exit 4')
  await expect(terminateLocalService(build)).rejects.toThrow('Local service installer exited with status 4.')
})

test('a build is known by its hash, not by its version', () => {
  writeProgram(carriedService, '')
  writeProgram(installedLocalServicePath, '')
  writeFileSync(join(dirname(carriedService), 'build'), 'new')
  expect(isServiceOfThisBuild(build)).toBe(false)
  // The build is looked up beside the installed keeper, so this holds only while service and
  // keeper lie in one folder.
  writeFileSync(join(dirname(installedLocalServicePath), 'build'), 'new')
  expect(isServiceOfThisBuild(build)).toBe(true)
})
