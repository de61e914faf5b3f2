import { parseWebAddress } from '../../../domain/web-address'
import { t } from '../../../locales/i18n'

/** What a browser page is called until it has a title. */
export function browserTitleFromURL(url: string): string {
  return parseWebAddress(url)?.host || t('browser.tab.defaultTitle')
}
