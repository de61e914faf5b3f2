// Measures uploads and downloads in the application beside scp to the same host. It needs 3 GiB of the disk:
// node tests/benchmarks/transfers.mjs. Compare only figures of one run.
import { join } from 'node:path'
import { build } from '../../scripts/build.mjs'
import { buildNodeProgram } from '../../scripts/build-node-program.mjs'
import { root } from '../../scripts/root.mjs'

await build()
const folder = join(root, 'dist/transfers-benchmark')
await buildNodeProgram(join(root, 'tests/benchmarks/measure-transfers.ts'), folder)
const { measureTransfers } = await import(join(folder, 'measure-transfers.js'))
await measureTransfers(join(root, 'dist/app/core/start.js'))
