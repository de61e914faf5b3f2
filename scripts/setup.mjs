// Makes a fresh checkout ready to build: packages from the registry, and the programs of the system that the
// application cannot bring along. Runs on plain Node.js, before anything is installed.
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { root } from './root.mjs'

export function setUp() {
  installPackages()
  installChromium()
}

function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  const mark = join(root, 'node_modules/.installed-lock')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock) return
  console.log('Installing packages…')
  execFileSync('npm', ['ci', '--no-audit', '--no-fund'], { cwd: root, stdio: 'inherit' })
  writeFileSync(mark, lock)
}

function installChromium() {
  const programs = JSON.parse(readFileSync(join(root, 'src/shell/chromium/programs.json'), 'utf8'))
  if (programs[process.platform]?.some(path => existsSync(path))) return
  const packages = ['chromium', 'xdg-utils', 'fonts-dejavu-core', 'fonts-noto-color-emoji', 'fonts-noto-cjk']
  if (process.platform !== 'linux' || process.getuid() !== 0 || !existsSync('/usr/bin/apt-get')) {
    const command =
      process.platform === 'darwin'
        ? 'brew install --cask chromium'
        : `sudo apt-get install ${packages.join(' ')}`
    console.error(`Quillfen Terminal needs Chromium. Install it with: ${command}`)
    process.exit(1)
  }
  console.log('Installing Chromium…')
  const aptGet = (...words) =>
    execFileSync('apt-get', words, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  aptGet('update')
  aptGet('install', '-y', '--no-install-recommends', ...packages)
}
