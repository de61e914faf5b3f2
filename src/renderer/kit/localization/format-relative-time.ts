import { compactAge } from '../../../domain/compact-age'
import { t } from '../../../locales/i18n'

/** How long ago it was, as briefly as a row needs it: "now", "5m", "2y". */
export function formatRelativeTime(unixSeconds: number): string {
  const age = compactAge(Math.floor(Date.now() / 1000) - unixSeconds)
  return age ? t(age.key, { value: age.value }) : t('common.time.now')
}
