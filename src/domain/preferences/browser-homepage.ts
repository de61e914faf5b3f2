import { parseWebAddress } from '../web-address'

const HOMEPAGE_MAX_LENGTH = 2048

/** How a refusal is put into words, in the language of the moment. */
export type HomepageWords = (
  key:
    | 'settings.errors.homepageInvalid'
    | 'settings.errors.homepageScheme'
    | 'settings.errors.homepageTooLong',
) => string

/** The home page as it is kept. Throws the translated sentence when the text is no web address. */
export function normalizeBrowserHomepage(text: string, t: HomepageWords): string {
  const entered = text.trim()
  if (entered === '' || entered === 'about:blank') return 'about:blank'

  const hasScheme = /^[a-z][a-z0-9+.-]*:/i.test(entered)
  const address = parseWebAddress(hasScheme ? entered : `https://${entered}`)
  if (!address) throw new Error(t('settings.errors.homepageInvalid'))
  if (address.protocol !== 'http:' && address.protocol !== 'https:') {
    throw new Error(t('settings.errors.homepageScheme'))
  }
  if (address.href.length > HOMEPAGE_MAX_LENGTH) throw new Error(t('settings.errors.homepageTooLong'))
  return address.href
}
