import { join } from 'node:path'
import { switchLanguage, t } from '../locales/i18n'
import { inTime } from '../shell/in-time'
import { hasNotificationService, notifyThroughService } from '../shell/notices/notification-service'
import { AppPreferenceStore } from './preferences/preference-store'
import { PRODUCT_NAME } from './product'

/** GNOME takes a notice away when its sender ends. */
const READING_MS = 10_000

/** Says why no window comes, also to those who have started from a menu and see no output. */
export async function tellOpenElsewhere(dataFolder: string, pages: string): Promise<void> {
  await switchLanguage(new AppPreferenceStore(join(dataFolder, 'preferences.json')).read().language)
  const text = t('main.openElsewhere', { name: PRODUCT_NAME })
  console.error(text)
  if (process.stderr.isTTY || !(await hasNotificationService())) return
  const sender = { name: PRODUCT_NAME, iconPath: join(pages, 'icon.svg') }
  const { closed } = await notifyThroughService(sender, PRODUCT_NAME, text, t('common.actions.ok'))
  await inTime(new Promise<void>(closed), READING_MS)
}
