import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['src/**/*.test.{ts,tsx}', 'tests/rooms.test.ts'],
          // Some run real shells, on a machine that may be busy.
          testTimeout: 20_000,
        },
      },
      {
        test: {
          name: 'scenarios',
          include: ['tests/**/*.scenario.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
