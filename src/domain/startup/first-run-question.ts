/*
 * Picks a single question from what is known so far, in the order language, usage data, alarms,
 * file access. It keeps no state: the caller passes the current answers again to learn the next
 * question.
 */
import type { AppPreferences } from '../preferences/app-preferences'
import type { LanguageOnboarding } from '../preferences/onboarding'
import type { TelemetryStatus } from '../telemetry/telemetry-status'

export type FirstRunQuestion = 'language' | 'usage-data' | 'alarms' | 'file-access'

interface KnownAnswers {
  languageOnboarding: LanguageOnboarding | null
  telemetryStatus: TelemetryStatus | null
  preferencesLoaded: boolean
  preferences: Pick<
    AppPreferences,
    'terminalCompletionAlarms' | 'agentCompletionAlarms' | 'agentAttentionAlarms'
  >
  alarmPermissionUnasked: boolean
  fileAccessUnasked: boolean
}

/** What a new user is asked next, one question at a time. */
export function firstRunQuestion(known: KnownAnswers): FirstRunQuestion | null {
  const { languageOnboarding, telemetryStatus } = known
  // Until the language state is known, no later question may get ahead of it.
  if (!languageOnboarding) return null
  if (languageOnboarding.pending) return 'language'
  // An unknown status is not settled: it raises no question of its own, but holds back the one on
  // alarms.
  const isUsageDataSettled = telemetryStatus !== null && telemetryStatus.consent !== 'undecided'
  if (telemetryStatus?.configured && !isUsageDataSettled) return 'usage-data'
  if (isUsageDataSettled && known.alarmPermissionUnasked && wantsAlarms(known)) return 'alarms'
  return known.fileAccessUnasked ? 'file-access' : null
}

function wantsAlarms({ preferencesLoaded, preferences }: KnownAnswers): boolean {
  const { terminalCompletionAlarms, agentCompletionAlarms, agentAttentionAlarms } = preferences
  // The alarm settings count for nothing until the preferences are loaded.
  return preferencesLoaded && (terminalCompletionAlarms || agentCompletionAlarms || agentAttentionAlarms)
}
