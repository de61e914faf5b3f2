import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { t } from '../../../locales/i18n'

/** What a tab is called, also one that has no name at all. */
export function tabName({ name }: SessionTab): string {
  return name || t('app.labels.tab')
}
