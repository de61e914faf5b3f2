import { mkdtempSync, rmSync } from 'node:fs'
import { afterAll } from 'vitest'
import { enterTestEnvironment } from '../src/service/testing/test-environment'

// Also a Git or a shell that a test runs in passing finds nothing of the person who runs the tests.
const home = mkdtempSync('/tmp/q-')
enterTestEnvironment(home)
afterAll(() => rmSync(home, { recursive: true }))
