import { presets } from '../shell/page/channel'

/** The core's language when the page was loaded. */
export function initialLanguage(): string {
  return typeof presets.language === 'string' ? presets.language : 'en'
}
