/*
 * Checks which question comes next by changing one answer at a time in a shared starting state. As
 * the questions have a fixed order, each row shows either a question that comes first or one that
 * is passed over.
 */
import { expect, test } from 'vitest'
import { firstRunQuestion } from './first-run-question'

/**
 * Language and usage data are settled here, and alarms and file access are open. Just one alarm is
 * on, so a row can turn all of them off by changing that one.
 */
const unasked: Parameters<typeof firstRunQuestion>[0] = {
  languageOnboarding: { pending: false, suggested: 'en' },
  telemetryStatus: { configured: true, consent: 'denied' },
  preferencesLoaded: true,
  preferences: {
    terminalCompletionAlarms: false,
    agentCompletionAlarms: false,
    agentAttentionAlarms: true,
  },
  alarmPermissionUnasked: true,
  fileAccessUnasked: true,
}

// With consent undecided and nothing configured, usage data is not asked about but does not count
// as settled either, so alarms are passed over for file access.
test.each([
  ['nothing else is open', {}, 'alarms'],
  ['the language question is being read', { languageOnboarding: null }, null],
  ['the language is not chosen', { languageOnboarding: { pending: true, suggested: 'en' } }, 'language'],
  ['usage data could be sent', { telemetryStatus: { configured: true, consent: 'undecided' } }, 'usage-data'],
  [
    'nobody is asked about usage data',
    { telemetryStatus: { configured: false, consent: 'undecided' } },
    'file-access',
  ],
  ['nothing is known of usage data', { telemetryStatus: null }, 'file-access'],
  ['the desktop has decided on alarms', { alarmPermissionUnasked: false }, 'file-access'],
  ['the wanted alarms are not known', { preferencesLoaded: false }, 'file-access'],
  [
    'no alarm is wanted',
    { preferences: { ...unasked.preferences, agentAttentionAlarms: false } },
    'file-access',
  ],
  ['everything is settled', { alarmPermissionUnasked: false, fileAccessUnasked: false }, null],
] as const)('when %s', (_case, change, question) => {
  expect(firstRunQuestion({ ...unasked, ...change })).toBe(question)
})
