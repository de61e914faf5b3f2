import { defineConfig } from 'vitest/config'
import { threadSources } from './scripts/thread-sources.mjs'

export default defineConfig({
  test: {
    // Each scenario starts a Chromium, a service and shells of its own.
    maxWorkers: 5,
    projects: [
      {
        plugins: [threadSources],
        test: {
          name: 'unit',
          include: ['src/**/*.test.{ts,tsx}', 'tests/*.test.ts'],
          setupFiles: ['tests/own-environment.ts', 'tests/patient-waits.ts'],
          // Some run real shells, on a machine that may be busy.
          testTimeout: 20_000,
          expect: { poll: { timeout: 15_000 } },
        },
      },
      {
        plugins: [threadSources],
        test: {
          name: 'scenarios',
          include: ['tests/**/*.scenario.ts'],
          setupFiles: ['tests/own-environment.ts', 'tests/patient-waits.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 15_000 } },
        },
      },
    ],
  },
})
