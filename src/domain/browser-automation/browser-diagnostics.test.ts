import { expect, test } from 'vitest'
import { redactDiagnostic } from './browser-diagnostics'

test.each([
  ['a token', 'sent eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiIxIn0.c2lnbmF0dXJl to it', 'sent [redacted] to it'],
  ['what begins like a token again and again', 'eyJ-'.repeat(1_000_000), '[redacted]'],
])('an agent reads no secret in a message of a page, however long that is: %s', (_what, text, read) => {
  expect(redactDiagnostic(text)).toBe(read)
})
