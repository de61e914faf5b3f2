// Measures a remote machine in the application, and plain ssh to the same host, with 80 ms on the line:
// node tests/benchmarks/remote.mjs. Compare only figures of one run.
import { join } from 'node:path'
import { build } from '../../scripts/build.mjs'
import { buildNodeProgram } from '../../scripts/build-node-program.mjs'
import { root } from '../../scripts/root.mjs'

await build()
const folder = join(root, 'dist/remote-benchmark')
await buildNodeProgram(join(root, 'tests/benchmarks/measure-remote.ts'), folder)
const { measureRemote } = await import(join(folder, 'measure-remote.js'))
await measureRemote(join(root, 'dist/app/core/start.js'))
