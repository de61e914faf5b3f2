// Makes a fresh checkout ready to build: packages from the registry, and the programs of the system that the
// application cannot bring along. Runs on plain Node.js, before anything is installed.
import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'
import { root } from './root.mjs'

/**
 * `programs` are wanted besides Chromium and ssh, each by the name that it and its package share, and `debianPackages`
 * where the system has such packages. All of them may still be on their way when this returns: whoever builds does so
 * meanwhile, and then waits.
 */
export async function setUp(programs = [], debianPackages = []) {
  const missing = programs.filter(name => !isOnPath(name))
  if (process.platform === 'linux' && isOnPath('dpkg-query'))
    missing.push(...['openssh-client', ...debianPackages].filter(isMissingPackage))
  if (!hasChromium()) missing.push('chromium')
  const installed = missing.length > 0 && installPrograms(missing)
  installPackages()
  await installed
  if (!drawsEastAsianLetters()) await installFont()
}

/** What is installed and built is for machines of one kind, and the folder may move to another, such as a newer Mac. */
export const MACHINE_KIND = `${process.platform}-${process.arch}`

export function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .update(MACHINE_KIND)
    .digest('hex')
  const mark = join(root, 'node_modules/.installed-lock')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock) return
  console.log('Installing packages…')
  execFileSync('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--prefer-offline'], {
    cwd: root,
    stdio: 'inherit',
  })
  writeFileSync(mark, lock)
}

function isOnPath(program) {
  return process.env.PATH.split(delimiter).some(folder => existsSync(join(folder, program)))
}

function isMissingPackage(name) {
  const { stdout } = spawnSync('dpkg-query', ['--status', name], { encoding: 'utf8' })
  return !/^Status: .* ok installed$/m.test(stdout)
}

function hasChromium() {
  const places = JSON.parse(readFileSync(join(root, 'src/shell/chromium/programs.json'), 'utf8'))
  return places[process.platform]?.some(path => existsSync(path.replace(/^~/, homedir()))) ?? false
}

/** Chromium finds its fonts through fontconfig, but on a Mac. */
function drawsEastAsianLetters() {
  return (
    process.platform === 'darwin' ||
    !isOnPath('fc-list') ||
    spawnSync('fc-list', [':lang=zh-cn']).stdout.length > 0
  )
}

const EAST_ASIAN_FONT = 'fonts-noto-cjk'

/**
 * Chromium does not start without its sandbox where users may make no namespaces. It opens addresses through the
 * desktop's own tools, and draws boxes for letters without a font.
 */
const WITH_CHROMIUM = [
  'chromium-sandbox',
  'xdg-utils',
  'fonts-dejavu-core',
  'fonts-noto-color-emoji',
  EAST_ASIAN_FONT,
]

/** Signed by its maker, and another program to macOS than the browser for every day. */
const CHROMIUM_FOR_MAC = 'google-chrome@beta'

function installPrograms(missing) {
  const packages = missing.includes('chromium') ? [...missing, ...WITH_CHROMIUM] : missing
  if (!mayInstall()) {
    const install =
      process.platform === 'darwin'
        ? `brew install ${missing.join(' ').replace('chromium', CHROMIUM_FOR_MAC)}`
        : `sudo apt-get install ${packages.join(' ')}`
    console.error(`Quillfen Terminal needs ${missing.join(', ')}. Run: ${install}`)
    process.exit(1)
  }
  console.log(`Installing ${missing.join(', ')}…`)
  return installDebianPackages(packages)
}

/** The first start lists the languages by their own names. The window is still of use without these letters. */
async function installFont() {
  try {
    if (mayInstall()) {
      console.log(`Installing ${EAST_ASIAN_FONT}…`)
      return await installDebianPackages([EAST_ASIAN_FONT])
    }
  } catch {}
  const install = `sudo apt-get install ${EAST_ASIAN_FONT}`
  console.warn(`Chinese, Japanese and Korean are drawn as boxes without a font for them. Run: ${install}`)
}

function mayInstall() {
  return process.getuid() === 0 && existsSync('/usr/bin/apt-get')
}

function installDebianPackages(packages) {
  const install = 'apt-get update && apt-get install -y --no-install-recommends "$@"'
  const child = spawn('sh', ['-c', install, 'sh', ...packages], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
  return new Promise((resolve, reject) => {
    child.on('exit', code => (code === 0 ? resolve() : reject(new Error('apt-get has failed.'))))
  })
}
