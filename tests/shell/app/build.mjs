// Builds the test application into the folder that is given.
import { cpSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildNodeProgram } from '../../../scripts/build-node-program.mjs'
import { buildShellScripts } from '../../../scripts/build-shell-scripts.mjs'

const source = fileURLToPath(new URL('.', import.meta.url))
/**
 * Without this argument join throws before anything is built.
 */
const target = process.argv[2]
await buildNodeProgram(join(source, 'core.ts'), join(target, 'core'))
await buildShellScripts(join(target, 'shell'))
// The built core looks for its pages in ../pages, so they must lie beside the core folder.
cpSync(join(source, 'pages'), join(target, 'pages'), { recursive: true })
