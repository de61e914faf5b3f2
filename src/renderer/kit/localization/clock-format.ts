import { activeLocale } from '../../../locales/i18n'

/** Hours and minutes. In Korean no zero follows the word for the half of the day. */
export function clockFormat() {
  return { hour: activeLocale() === 'ko' ? 'numeric' : '2-digit', minute: '2-digit' } as const
}
