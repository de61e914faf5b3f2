import { join } from 'node:path'
import { build } from 'vite'
import { root } from './root.mjs'

/** The scripts that the desktop shell puts into documents: one file each, without imports. */
export async function buildShellScripts(outDir) {
  for (const name of ['first-script', 'frame-script', 'site-script']) {
    await build({
      configFile: false,
      logLevel: 'warn',
      root,
      publicDir: false,
      build: {
        outDir,
        emptyOutDir: false,
        target: 'chrome150',
        rolldownOptions: {
          input: join(root, `src/shell/page/${name}.ts`),
          output: { format: 'iife', entryFileNames: `${name}.js` },
        },
      },
    })
  }
}
