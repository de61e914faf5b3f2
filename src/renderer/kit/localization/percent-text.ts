import { activeLocale } from '../../../locales/i18n'

/** A share, such as a scale, in percent. */
export function percentText(share: number, decimals = 0): string {
  return share.toLocaleString(activeLocale(), {
    style: 'percent',
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  })
}
