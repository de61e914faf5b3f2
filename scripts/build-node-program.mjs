import { build } from 'vite'
import { root } from './root.mjs'
import { threadSources } from './thread-sources.mjs'

/** One file for Node.js with everything in it that is not part of Node.js, apart from the `external` packages. */
export async function buildNodeProgram(entry, outDir, external = []) {
  await build({
    configFile: false,
    logLevel: 'warn',
    root,
    plugins: [threadSources],
    ssr: { noExternal: true, external },
    build: {
      ssr: entry,
      outDir,
      emptyOutDir: true,
      target: 'node20',
      minify: false,
      rolldownOptions: {
        output: {
          // All in one folder: modules look for other files beside themselves, whichever part they are built into.
          chunkFileNames: '[name]-[hash].js',
          // Those of libraries are a fifth of the text that Node.js reads at each start.
          comments: { jsdoc: false },
        },
      },
    },
  })
}
