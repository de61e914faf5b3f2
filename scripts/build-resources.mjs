// Builds what the application carries along into dist/resources: the schema, the service, its keeper and its tool.
import { createHash } from 'node:crypto'
import {
  chmodSync,
  cpSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { basename, join, relative } from 'node:path'
import { buildNodeProgram } from './build-node-program.mjs'
import { addNode, architecture } from './remote-artifacts.mjs'
import { root } from './root.mjs'

const resources = join(root, 'dist/resources')
const bundle = join(resources, 'service/Quillfen Service.app/Contents')
/** Holds everything that runs, and is copied as a whole when the service is installed. */
const programs = join(bundle, 'MacOS')

export async function buildResources() {
  rmSync(resources, { recursive: true, force: true })
  cpSync(join(root, 'protocol'), join(resources, 'protocol'), { recursive: true })
  cpSync(join(root, 'protocol'), join(programs, 'protocol'), { recursive: true })
  await buildProgram('quilfen-service', 'src/service/quilfen-service.ts', FILE_THREADS)
  await buildProgram('quilfen-session-keeper', 'src/service/keeper/run-keeper.ts')
  await buildProgram('quilfen', 'src/service/tool/quilfen.ts')
  copyTerminalModule()
  writeFileSync(join(programs, 'package.json'), '{ "type": "module" }\n')
  writeFileSync(join(programs, 'build'), hashOf(programs))
  writeFileSync(join(bundle, 'Info.plist'), INFO)
  // Homebrew's runs only where it was installed, and macOS trusts the signature of this one.
  if (process.platform === 'darwin') addNode(`macos-${architecture}`, programs)
  mkdirSync(join(resources, 'bin'))
  const keeper = join(programs, 'quilfen-session-keeper')
  symlinkSync(relative(join(resources, 'bin'), keeper), join(resources, 'bin/quilfen-session-keeper'))
}

/** Calls to a network drive that has gone hold theirs for ever, and the usual four would soon be gone. */
const FILE_THREADS = 'UV_THREADPOOL_SIZE=16 '

async function buildProgram(name, entry, variables = '') {
  await buildNodeProgram(join(root, entry), join(programs, `${name}-files`), ['@lydell/node-pty'])
  writeFileSync(join(programs, name), launcher(`${name}-files/${basename(entry, '.ts')}.js`, variables))
  chmodSync(join(programs, name), 0o755)
}

/**
 * An installed program runs with the Node.js beside it, one that was just built with the one on the path. The user's
 * NODE_OPTIONS are for their own programs and may mean another version: `usersEnvironment` gives them back.
 */
const launcher = (program, variables) => `#!/bin/sh
here=$(readlink -f "$0")
here=\${here%/*}
node="$here/quilfen-runtime"
[ -x "$node" ] || node=node
export QUILFEN_NODE_OPTIONS="\${NODE_OPTIONS-\${QUILFEN_NODE_OPTIONS-}}"
unset NODE_OPTIONS
${variables}exec "$node" "$here/${program}" "$@"
`

/** The module consists of plain files and one native library for each system, of which npm installed the right one. */
function copyTerminalModule() {
  const modules = 'node_modules/@lydell'
  for (const name of readdirSync(join(root, modules))) {
    cpSync(join(root, modules, name), join(programs, modules, name), { recursive: true })
  }
}

function hashOf(folder) {
  const hash = createHash('sha256')
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(entry => entry.isFile())
  for (const path of files.map(entry => join(entry.parentPath, entry.name)).sort()) {
    hash.update(`${relative(folder, path)}\0`).update(readFileSync(path))
  }
  return hash.digest('hex').slice(0, 16)
}

const INFO = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0"><dict>
<key>CFBundleIdentifier</key><string>quilfen.service</string>
<key>CFBundleName</key><string>Quillfen Service</string>
<key>CFBundleExecutable</key><string>quilfen-service</string>
<key>CFBundlePackageType</key><string>APPL</string>
<key>LSUIElement</key><true/>
<key>NSLocalNetworkUsageDescription</key><string>Terminals reach the machines of your network.</string>
</dict></plist>
`
