import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { defineConfig } from 'vitest/config'
import { root } from './scripts/root.mjs'
import { threadSources } from './scripts/thread-sources.mjs'

const common = {
  setupFiles: ['tests/own-environment.ts', 'tests/patient-waits.ts'],
  // Some run real shells, on a machine that may be busy.
  testTimeout: 20_000,
  expect: { poll: { timeout: 15_000 } },
}

/** Stand-ins for modules would stay for the next file of the same process. */
const pageTestsWithStandIns = readdirSync(join(root, 'src/renderer'), { recursive: true, encoding: 'utf8' })
  .filter(name => /\.test\.tsx?$/.test(name))
  .map(name => `src/renderer/${name}`)
  .filter(path => readFileSync(join(root, path), 'utf8').includes('vi.mock('))

export default defineConfig({
  test: {
    // Each scenario starts a Chromium, a service and shells of its own.
    maxWorkers: 6,
    projects: [
      {
        test: {
          ...common,
          name: 'domain',
          include: ['src/domain/**/*.test.ts'],
          // Plain rules keep nothing that the next file could find. A process for each would take most of the time.
          isolate: false,
        },
      },
      {
        plugins: [threadSources],
        test: {
          ...common,
          name: 'pages',
          include: ['src/renderer/**/*.test.{ts,tsx}'],
          exclude: pageTestsWithStandIns,
          // Each needs hundreds of modules, and Node.js, React and the editor would take most of the time to load.
          isolate: false,
          setupFiles: [...common.setupFiles, 'tests/fresh-modules.ts'],
        },
      },
      {
        plugins: [threadSources],
        test: {
          ...common,
          name: 'unit',
          include: ['src/!(domain|renderer)/**/*.test.{ts,tsx}', 'tests/*.test.ts', ...pageTestsWithStandIns],
        },
      },
      {
        plugins: [threadSources],
        test: {
          ...common,
          name: 'scenarios',
          include: ['tests/**/*.scenario.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
