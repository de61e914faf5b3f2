import { build } from 'vite'

const SUFFIX = '?thread'

/**
 * Makes `import source from './module?thread'` the text of that module with all it imports, for a thread or a
 * process to run. As text it is the same in a build and under test, and outlives the files of a build that is replaced.
 */
export const threadSources = {
  name: 'thread-sources',
  enforce: 'pre',
  async load(id) {
    if (!id.endsWith(SUFFIX)) return undefined
    const { output } = await build({
      configFile: false,
      logLevel: 'warn',
      ssr: { noExternal: true },
      build: {
        ssr: id.slice(0, -SUFFIX.length),
        write: false,
        target: 'node20',
        minify: false,
        rolldownOptions: { output: { format: 'cjs', codeSplitting: false } },
      },
    })
    return `export default ${JSON.stringify(output[0].code)}`
  },
}
