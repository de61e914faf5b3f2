// npm run package [-- FEED KEY]: makes an archive for Linux machines like this one, in dist/package. Given the address
// of a feed and the path of an Ed25519 private key, the package updates itself from there, and a signed manifest
// stands beside the archive. With QUILLFEN_ANALYTICS_KEY and QUILLFEN_ANALYTICS_ENDPOINT in the environment, its users
// are asked for usage data, which goes there.
import { execFileSync } from 'node:child_process'
import { createHash, createPrivateKey, createPublicKey, sign } from 'node:crypto'
import { chmodSync, cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { architecture, copyService, makeRemoteArtifacts } from './remote-artifacts.mjs'
import { root } from './root.mjs'
import { installPackages } from './setup.mjs'

const REMOTE_PLATFORMS = [
  ['linux', 'x86_64'],
  ['linux', 'arm64'],
  ['macos', 'x86_64'],
  ['macos', 'arm64'],
]

async function makePackage(feedAddress, keyPath) {
  if (process.platform !== 'linux') {
    throw new Error('Packages are made on Linux. One for macOS would need a signing identity.')
  }
  const key = feedAddress && readKey(feedAddress, keyPath)
  const analytics = readAnalyticsService(process.env)
  installPackages()
  const { build } = await import('./build.mjs')
  await build()
  console.log('Packing the service for remote machines…')
  for (const platform of REMOTE_PLATFORMS) await makeRemoteArtifacts(...platform)

  const { parse } = await import('yaml')
  const { desktop: version } = parse(readFileSync(join(root, 'version.yml'), 'utf8')).products
  const made = join(root, 'dist/package')
  rmSync(made, { recursive: true, force: true })
  const folder = join(made, `quillfen-terminal-${version}`)
  console.log('Packing the application…')
  fillPackage(folder, version, key && { address: feedAddress.replace(/\/$/, ''), key })
  if (analytics) writeFileSync(join(folder, 'resources/analytics.json'), JSON.stringify(analytics))
  cpSync(join(root, 'RemoteArtifacts'), join(folder, 'resources/RemoteArtifacts'), { recursive: true })
  const archive = writeRelease(folder, version, join(made, process.arch), key)
  rmSync(folder, { recursive: true })
  console.log(archive)
}

/** What the archive holds, apart from the service for remote machines. */
export function fillPackage(folder, version, feed) {
  const isNoService = path => path !== join(root, 'dist/resources/service')
  for (const name of ['app', 'resources']) {
    const options = { recursive: true, verbatimSymlinks: true, filter: isNoService }
    cpSync(join(root, 'dist', name), join(folder, name), options)
  }
  copyService(`linux-${architecture}`, join(folder, 'resources/service'))
  writeFileSync(join(folder, 'package.json'), '{ "type": "module" }\n')
  if (feed) {
    const publicKey = createPublicKey(feed.key).export({ type: 'spki', format: 'pem' })
    const text = JSON.stringify({ address: feed.address, publicKey })
    writeFileSync(join(folder, 'resources/release-feed.json'), text)
  }
  const programs = JSON.parse(readFileSync(join(root, 'src/shell/chromium/programs.json'), 'utf8'))
  for (const name of ['install', 'quillfen-terminal']) {
    const script = readFileSync(join(root, 'scripts/package', name), 'utf8')
      .replace('@VERSION@', version)
      .replace('@CHROMIUM@', programs.linux.join(' '))
    writeFileSync(join(folder, name), script)
    chmodSync(join(folder, name), 0o755)
  }
}

/** Packs the folder into `target`, and publishes it there for those who have the key's other half. */
export function writeRelease(folder, version, target, key) {
  const file = `quillfen-terminal-${version}-linux-${process.arch}.tar.gz`
  const archive = join(target, file)
  mkdirSync(target, { recursive: true })
  execFileSync('tar', ['-czf', archive, '-C', dirname(folder), basename(folder)])
  if (key) {
    const bytes = readFileSync(archive)
    const sha512 = createHash('sha512').update(bytes).digest('base64')
    const release = JSON.stringify({ version, file, size: bytes.length, sha512 })
    const signature = sign(null, Buffer.from(release), key).toString('base64')
    writeFileSync(join(target, 'linux.json'), JSON.stringify({ release, signature }))
  }
  return archive
}

/** An installed package can only be updated with what it was made with, so a mistake here could not be mended. */
function readKey(feedAddress, path) {
  requireSafeAddress(feedAddress, 'feed')
  if (!path) throw new Error('A package that updates itself needs a private key: npm run package -- FEED KEY')
  // npm runs this in the checkout, but a path is meant where it was typed.
  const key = createPrivateKey(readFileSync(resolve(process.env.INIT_CWD ?? '', path)))
  if (key.asymmetricKeyType !== 'ed25519') throw new Error(`${path} is no Ed25519 key.`)
  return key
}

function readAnalyticsService({ QUILLFEN_ANALYTICS_KEY: projectKey, QUILLFEN_ANALYTICS_ENDPOINT: endpoint }) {
  if (!projectKey || !endpoint) return undefined
  requireSafeAddress(endpoint, 'analytics service')
  return { projectKey, endpoint }
}

function requireSafeAddress(address, owner) {
  const isSafe = /^(https:\/\/|http:\/\/127\.0\.0\.1[:/])/.test(address) && URL.canParse(address)
  if (!isSafe) throw new Error(`The address of the ${owner} must begin with https://.`)
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  await makePackage(...process.argv.slice(2)).catch(error => {
    console.error(error.message)
    process.exitCode = 1
  })
}
