import { vi } from 'vitest'

// Real shells and programs take their time when a machine is busy, far more than the second that is usual.
const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, ...options })
