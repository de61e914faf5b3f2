// Builds the client, prepares the home that the yardstick copies, and prints the client's version.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from '../../scripts/build.mjs'
import { buildNodeProgram } from '../../scripts/build-node-program.mjs'
import { root } from '../../scripts/root.mjs'

console.log = console.error
await build()
await buildNodeProgram(join(root, 'tests/yardstick/prepare-home.ts'), join(root, 'dist/yardstick'))
const { prepareHome } = await import(pathToFileURL(join(root, 'dist/yardstick/prepare-home.js')))
const [home, windowState] = process.argv.slice(2)
process.stdout.write(await prepareHome(home, windowState, join(root, 'dist/app/core/start.js')))
