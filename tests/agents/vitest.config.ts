/*
 * Runs the agent tours, or the state benchmark alone in `measure` mode, with waits long enough for
 * real programs.
 */
import { defineConfig } from 'vitest/config'

export default defineConfig(({ mode }) => ({
  test: {
    include: [mode === 'measure' ? 'tests/benchmarks/agent-states.ts' : 'tests/agents/*.tour.ts'],
    setupFiles: ['tests/own-environment.ts', 'tests/patient-waits.ts'],
    maxWorkers: 2,
    testTimeout: 180_000,
    hookTimeout: 60_000,
    // Real agents take seconds to start.
    expect: { poll: { timeout: 30_000 } },
  },
}))
