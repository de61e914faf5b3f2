import { defineConfig } from 'vitest/config'
import { threadSources } from './scripts/thread-sources.mjs'

const common = {
  setupFiles: ['tests/own-environment.ts', 'tests/patient-waits.ts'],
  // Some run real shells, on a machine that may be busy.
  testTimeout: 20_000,
  expect: { poll: { timeout: 15_000 } },
}

export default defineConfig({
  test: {
    // Each scenario starts a Chromium, a service and shells of its own.
    maxWorkers: 5,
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
          name: 'unit',
          include: ['src/**/*.test.{ts,tsx}', 'tests/*.test.ts'],
          exclude: ['src/domain/**'],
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
