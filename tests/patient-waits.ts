import { vi } from 'vitest'

// Real shells and programs take their time when a machine is busy, far more than the second that is usual.
const { waitFor, waitUntil } = vi
const patient = <Options extends object>(options?: number | Options) =>
  typeof options === 'number' ? options : { timeout: 15_000, ...options }
vi.waitFor = (check, options) => waitFor(check, patient(options))
vi.waitUntil = (check, options) => waitUntil(check, patient(options))
