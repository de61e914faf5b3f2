// Builds the application with software passkeys into the folder that is given. All but its core is the built one.
import { symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildNodeProgram } from '../../../scripts/build-node-program.mjs'
import { root } from '../../../scripts/root.mjs'

const target = process.argv[2]
await buildNodeProgram(fileURLToPath(new URL('core.ts', import.meta.url)), join(target, 'dist/app/core'))
for (const part of ['app/pages', 'app/shell', 'resources']) {
  symlinkSync(join(root, 'dist', part), join(target, 'dist', part))
}
// Without it, this would pass for a package.
writeFileSync(join(target, 'package.json'), '{ "type": "module" }')
