import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'
import { root } from './scripts/root.mjs'
import { threadSources } from './scripts/thread-sources.mjs'

const common = {
  setupFiles: ['tests/own-environment.ts', 'tests/patient-waits.ts'],
  // Some run real shells, on a machine that may be busy.
  testTimeout: 20_000,
  expect: { poll: { timeout: 15_000 } },
}

/** Stand-ins for modules would stay for the next file of the same process. */
const testsWithStandIns = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
  .filter(name => /\.test\.tsx?$/.test(name))
  .map(name => `src/${name}`)
  .filter(path => readFileSync(join(root, path), 'utf8').includes('vi.mock('))

/** Each needs hundreds of modules, and Node.js, React and the editor would take most of the time to load. */
const shared = {
  exclude: testsWithStandIns,
  isolate: false,
  setupFiles: [...common.setupFiles, 'tests/fresh-modules.ts'],
}

/** A scenario keeps several cores busy, any other test hardly one: beside each other they leave none idle. */
class MixedOrder extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files)
    const isScenario = ({ project }: TestSpecification) => project.name === 'scenarios'
    const scenarios = sorted.filter(isScenario)
    const longest = scenarios.splice(0, 4)
    return [...longest, ...sorted.filter(file => !isScenario(file)), ...scenarios]
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: MixedOrder },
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
          ...shared,
          include: ['src/renderer/**/*.test.{ts,tsx}'],
        },
      },
      {
        plugins: [threadSources],
        test: {
          ...common,
          name: 'unit',
          ...shared,
          include: ['src/!(domain|renderer)/**/*.test.{ts,tsx}', 'tests/*.test.ts'],
        },
      },
      {
        plugins: [threadSources],
        test: { ...common, name: 'stand-ins', include: testsWithStandIns },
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
