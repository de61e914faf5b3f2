import { timeAgo } from '../../../../domain/agents/relative-time'
import { t } from '../../../../locales/i18n'

/** Empty for what is no ISO time. */
export function relativeTimeAgo(isoTime: string): string {
  const ago = timeAgo(isoTime, Date.now())
  return ago ? t(ago.key, { count: ago.count }) : ''
}
