import { expect, test } from 'vitest'
import {
  requireAbsolutePath,
  requireAgentIntegrationProvider,
  requireAgentIntegrationSkill,
  requireAgentSessionId,
  requireDimension,
  requireId,
  requireIntegerString,
  requireLocalUploadPaths,
  requireObject,
  requirePort,
  requireRecoveryScope,
  requireString,
  requireToken,
} from './validators'

const paneId = (value: unknown) => requireId(value, 'paneId')
const leaseEpoch = (value: unknown) => requireIntegerString(value, 'leaseEpoch')
const rows = (value: unknown) => requireDimension(value, 'rows')
const label = (value: unknown) => requireString(value, 'label')
const codexSession = (value: unknown) => requireAgentSessionId('codex', value)
const opencodeSession = (value: unknown) => requireAgentSessionId('opencode', value)

test.each<[(value: unknown) => unknown, unknown, unknown]>([
  [paneId, '0B54CAFE-0000-4000-A000-000000000000', '0B54CAFE-0000-4000-A000-000000000000'],
  [leaseEpoch, 42, '42'],
  [leaseEpoch, '007', '007'],
  [rows, 10_000, 10_000],
  [requireAbsolutePath, `/${'a'.repeat(4095)}`, `/${'a'.repeat(4095)}`],
  [requireLocalUploadPaths, ['/a', '/b', '/a'], ['/a', '/b']],
  [codexSession, '0b54cafe-0000-0000-0000-000000000000', '0b54cafe-0000-0000-0000-000000000000'],
  [opencodeSession, `ses_${'a'.repeat(64)}`, `ses_${'a'.repeat(64)}`],
])('%o takes %j as %j', (check, value, expected) => {
  expect(check(value)).toEqual(expected)
})

test.each<[(value: unknown) => unknown, unknown[], string]>([
  [requireObject, [null, [], 'text', undefined], 'Invalid IPC payload.'],
  [
    paneId,
    [
      '00000000-0000-0000-0000-000000000000',
      '0b54cafe-0000-9000-a000-000000000000',
      '0b54cafe-0000-4000-c000-000000000000',
      '0b54cafe-0000-4000-a000-000000000000\n',
      7,
    ],
    'Invalid paneId.',
  ],
  [leaseEpoch, ['', '-1', '1.5', '1e3', 1e21, -1, 1.5, null], 'Invalid leaseEpoch.'],
  [rows, [0, 10_001, 2.5, '80'], 'Invalid rows.'],
  [requireToken, ['0b54cafe', 'g'.repeat(36)], 'Invalid confirmation token.'],
  [requireAbsolutePath, ['home', '/a\0', `/${'a'.repeat(4096)}`], 'Invalid resource path.'],
  [requireLocalUploadPaths, [[], Array(257).fill('/a'), '/a'], 'Invalid local upload selection.'],
  [requireLocalUploadPaths, [['/a', 'b']], 'Invalid resource path.'],
  [requireRecoveryScope, ['', 'a\0', 'a'.repeat(513)], 'Invalid document recovery scope.'],
  [label, [7], 'label is invalid.'],
  [requirePort, [0, 65_536, 8080.5], 'Invalid TCP port.'],
  [opencodeSession, [`ses_${'a'.repeat(65)}`], 'Invalid sessionId.'],
  [requireAgentIntegrationProvider, ['gemini'], 'Unsupported agent integration provider.'],
  [requireAgentIntegrationSkill, ['other'], 'Agent integration skill is invalid.'],
])('%o refuses %j with "%s"', (check, values, message) => {
  for (const value of values) expect(() => check(value)).toThrow(new Error(message))
})
