import { afterAll, vi } from 'vitest'

// For files that share a process. What one leaves in our modules, in globals or of a clock, the next one does not find.
vi.resetModules()
afterAll(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
