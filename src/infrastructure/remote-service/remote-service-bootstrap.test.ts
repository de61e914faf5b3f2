/*
 * Runs the installer against a temporary release and a temporary home folder, with `/bin/sh` on
 * this computer in the place of the remote machine. `publish` writes a signed release, `install`
 * hands a probe and a way to run commands to the installer, and the tests then look at what the
 * home folder holds. A release must be published before an install, since both folders are new and
 * empty for each test.
 */
import { execFileSync } from 'node:child_process'
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { versions } from '../../generated/versions'
import { installRemoteService, probeRemoteService } from './remote-service-bootstrap'

const VERSION = versions.products.desktop
/**
 * The architecture is `aarch64` where the manifest says `arm64`, so an install succeeds only if
 * the installer translates the one into the other.
 */
const PROBE = {
  productVersion: VERSION,
  os: 'macos',
  architecture: 'aarch64',
  protocolMajor: versions.protocols.service.major,
  protocolMinor: versions.protocols.service.minor,
  keeperProtocol: versions.protocols.keeper,
  keeperRuntimeLayout: versions.keeperRuntimeLayout,
}
/**
 * Called with `probe` it prints the probe. The installer calls it with `install-user-service` and
 * the keeper's path, so `$2` is the keeper, which must be executable by then. It copies itself to
 * where the probe command looks for it.
 */
const SERVICE = `#!/bin/sh
[ "$1" = probe ] && exec echo '${JSON.stringify(PROBE)}'
test -x "$2" && mkdir -p ~/.local/bin && cp "$0" ~/.local/bin
`

let release: string
let home: string

beforeEach(() => {
  release = mkdtempSync(join(tmpdir(), 'quillfen-release-'))
  // The space in the name makes commands fail that do not quote `$HOME`.
  home = mkdtempSync(join(tmpdir(), 'quillfen home-'))
})
afterEach(() => {
  for (const folder of [release, home]) rmSync(folder, { recursive: true })
})

/** A release for a Mac, whose service is a script. */
function publish(serviceChanges: object = {}, manifestChanges: object = {}): void {
  const programs = join(release, 'Quillfen Service.app/Contents/MacOS')
  mkdirSync(programs, { recursive: true })
  writeFileSync(join(programs, 'quilfen-service'), SERVICE, { mode: 0o755 })
  execFileSync('tar', ['-czf', 'service', 'Quillfen Service.app'], { cwd: release })
  writeFileSync(join(release, 'session-keeper'), '#!/bin/sh\n')
  const { publicKey, privateKey } = generateKeyPairSync('ed25519')
  const [service, keeper] = ['service', 'session-keeper'].map(kind => {
    const bytes = readFileSync(join(release, kind))
    const sha256 = createHash('sha256').update(bytes).digest('hex')
    const signature = sign(null, bytes, privateKey).toString('base64')
    return { kind, os: 'macos', architecture: 'arm64', path: kind, sha256, signature }
  })
  // These changes come after hashing and signing, so a changed field no longer agrees with the
  // file or its signature.
  const artifacts = [{ ...service, ...serviceChanges }, keeper]
  const manifest = {
    serviceVersion: VERSION,
    protocolMajor: 2,
    keeperProtocol: 1,
    artifacts,
    ...manifestChanges,
  }
  writeFileSync(join(release, 'service-manifest.json'), JSON.stringify(manifest))
  writeFileSync(join(release, 'release-public-key.pem'), publicKey.export({ type: 'spki', format: 'pem' }))
}

/**
 * Being async, it turns what `execFileSync` throws at a nonzero exit into a rejection. The message
 * of that error includes what the command wrote to stderr, which the tests match.
 */
async function run(command: string, input?: Uint8Array): Promise<string> {
  const env = { HOME: home, PATH: '/usr/bin:/bin' }
  return execFileSync('/bin/sh', ['-c', command], { env, input, encoding: 'utf8', stdio: 'pipe' })
}

const install = (changes: object = {}, through = run) =>
  installRemoteService(through, { ...PROBE, ...changes }, VERSION, async () => release)

test('the bundle for a Mac is installed and its unpacked copy removed, unless the upload was damaged', async () => {
  publish()
  // Each upload loses its first byte, so the checksum test within the install command fails, and
  // `set -eu` ends the script before anything is unpacked.
  await expect(install({}, (command, input) => run(command, input?.subarray(1)))).rejects.toThrow(
    'did NOT match',
  )
  expect(await probeRemoteService(run)).toBeUndefined()

  await install()
  expect(await probeRemoteService(run)).toEqual(PROBE)
  // The uploads stay. A leftover `install.XXXXXX` folder would show up in this list.
  expect(readdirSync(join(home, '.cache/quilfen-bootstrap'))).toEqual([
    'quilfen-session-keeper',
    'service-artifact',
  ])
})

test.skipIf(process.platform !== 'linux')('a full disk there is told of in one sentence', async () => {
  publish()
  // An upload command ends in its redirection, so the pattern swaps just the target file. Each
  // write to `/dev/full` fails as on a full disk; the device exists on Linux but not on a Mac.
  const full = (command: string, input?: Uint8Array) => run(command.replace(/> \S+$/, '> /dev/full'), input)
  await expect(install({}, full)).rejects.toThrow(/^No space left on the disk$/)
})

/**
 * The manifest keeps the digest of the file as it was before, so the comparison of digests fails
 * first.
 */
function changeOneByte(): void {
  publish()
  const bytes = readFileSync(join(release, 'service'))
  bytes[40]! ^= 1
  writeFileSync(join(release, 'service'), bytes)
}

/**
 * The files and their digests still agree, so it is the signature check that has to refuse.
 */
function signWithAnotherKey(): void {
  publish()
  const { publicKey } = generateKeyPairSync('ed25519')
  writeFileSync(join(release, 'release-public-key.pem'), publicKey.export({ type: 'spki', format: 'pem' }))
}

// The third column changes the probe. The path `.` fits the pattern in the manifest check and is
// caught only once it is resolved, while `amd64` becomes `x86_64`, for which this release has no
// artifact.
test.each<[string, () => void, object?]>([
  ['service artifact checksum mismatch.', changeOneByte],
  ['service artifact release signature is invalid.', signWithAnotherKey],
  ['service artifact release signature is invalid.', () => publish({ signature: '' })],
  ['Release manifest artifact is invalid.', () => publish({ path: 'a/../service' })],
  ['Release manifest artifact is invalid.', () => publish({ sha256: "'; reboot #" })],
  ['Artifact path escapes its release root.', () => publish({ path: '.' })],
  ['Release manifest is invalid.', () => publish({}, { protocolMajor: '2' })],
  [
    'Release manifest product version does not match the app.',
    () => publish({}, { serviceVersion: '0.0.1' }),
  ],
  ['Release manifest has no service artifact for macos/x86_64.', publish, { architecture: 'amd64' }],
  ['Remote architecture armv7l is unsupported.', publish, { architecture: 'armv7l' }],
  ['Remote bootstrap does not support unsupported.', publish, { os: 'unsupported' }],
])('nothing reaches the machine after "%s"', async (refusal, prepare, probe) => {
  prepare()
  await expect(install(probe)).rejects.toThrow(refusal)
  // The first upload would already create `.cache`, so an empty home shows that no upload was
  // started.
  expect(readdirSync(home)).toEqual([])
})
