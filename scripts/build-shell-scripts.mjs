/*
 * Runs Vite once for each listed entry, one after another, and gathers the results side by side in
 * the caller's folder.
 */
import { join } from 'node:path'
import { build } from 'vite'
import { root } from './root.mjs'

/**
 * Base names must differ, since folders are dropped: `src/bridges/passkey-relay.ts` becomes
 * `passkey-relay.js`.
 */
const SOURCES = [
  'src/shell/page/first-script.ts',
  'src/shell/page/panel-script.ts',
  'src/shell/page/frame-script.ts',
  'src/shell/page/site-script.ts',
  'src/shell/page/site-wishes.ts',
  'src/shell/page/worker-script.ts',
  'src/bridges/browser-page-script.ts',
  'src/bridges/browser-page-command.ts',
  'src/bridges/passkey-calls.ts',
  'src/bridges/passkey-relay.ts',
]

/** The scripts that the desktop shell puts into documents: one file each, without imports. */
export async function buildShellScripts(outDir) {
  // Entries built together would share chunks, which `iife` output cannot import. `emptyOutDir`
  // stays false, or each run would delete the scripts before it.
  for (const source of SOURCES) {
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
          input: join(root, source),
          output: { format: 'iife', entryFileNames: '[name].js' },
        },
      },
    })
  }
}
