import { activeLocale } from '../../../locales/i18n'

/** A share, such as a scale, in whole percent. */
export function percentText(share: number): string {
  return share.toLocaleString(activeLocale(), { style: 'percent' })
}
