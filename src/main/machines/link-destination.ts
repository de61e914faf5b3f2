import type { AppPreferences } from '../../domain/preferences/app-preferences'
import { findPaneInSnapshot } from '../../domain/workspaces/snapshot-lookups'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { question } from '../../shell/front'
import type { AppPreferenceStore } from '../preferences/preference-store'
import type { SharedConnections } from './shared-connections'

type Destination = Exclude<AppPreferences['agentLinkDestination'], 'ask'>

const DESTINATIONS: readonly Destination[] = ['quillfen', 'external']

/** Where a link of a terminal opens. An agent's is the user's choice, and null when the user wants it nowhere. */
export async function linkDestination(
  url: string,
  paneId: string,
  over: AppWindow,
  connections: SharedConnections,
  preferences: AppPreferenceStore,
): Promise<Destination | null> {
  const { client } = connections.forWindow(over.page)
  const requireSameClient = () => {
    if (!over.state.open || connections.activeConnection(over.page)?.client !== client) {
      throw new Error('Terminal connection changed.')
    }
  }
  const snapshot = await client.getSnapshot()
  requireSameClient()
  if (!findPaneInSnapshot(snapshot, paneId)?.pane.agent) return 'external'
  const { agentLinkDestination } = preferences.read()
  if (agentLinkDestination !== 'ask') return agentLinkDestination
  const answer = await question({
    over,
    tone: 'question',
    title: t('main.dialogs.agentLink.title'),
    message: t('main.dialogs.agentLink.message'),
    detail: url,
    buttons: [
      t('main.dialogs.agentLink.quillfenBrowser'),
      t('main.dialogs.agentLink.defaultBrowser'),
      t('common.actions.cancel'),
    ],
    enter: 0,
    escape: DESTINATIONS.length,
  })
  requireSameClient()
  return DESTINATIONS[answer] ?? null
}
