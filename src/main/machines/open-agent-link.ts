/*
 * Decides where a link from a terminal pane opens, and opens it beside the agent if that is the
 * choice. The result tells the caller whether the link is dealt with: false leaves the opening to
 * the caller. The snapshot and the question both take time, so the connection is checked again
 * after each before anything is done with the answer.
 */
import { isAgentPresent } from '../../domain/agents/agent-state'
import type { AppPreferences } from '../../domain/preferences/app-preferences'
import { findPaneInSnapshot } from '../../domain/workspaces/snapshot-lookups'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { question } from '../../shell/front'
import type { Asker } from '../hub/answer-requests'
import type { AppPreferenceStore } from '../preferences/preference-store'
import type { SharedConnections } from './shared-connections'

type Destination = Exclude<AppPreferences['agentLinkDestination'], 'ask'>

/**
 * The order must match the first two buttons of the question, whose answer is used as an index
 * here.
 */
const DESTINATIONS: readonly Destination[] = ['quillfen', 'external']

/**
 * Shows a link of an agent where its user wants it: in a browser tab beside the agent, or nowhere. False when it belongs
 * into the system's browser, as the links of all other terminals do.
 */
export async function openAgentLink(
  url: string,
  paneId: string,
  from: Asker,
  connections: SharedConnections,
  preferences: AppPreferenceStore,
): Promise<boolean> {
  const { client } = connections.require(from)
  // Compares the client object itself, so even a new connection to the same machine counts as a
  // change.
  const requireSameClient = () => {
    if (!from.window.state.open || connections.find(from)?.client !== client) {
      throw new Error('Terminal connection changed.')
    }
  }
  const snapshot = await client.getSnapshot()
  requireSameClient()
  const found = findPaneInSnapshot(snapshot, paneId)
  // Returns before the preferences are read, so a pane without a present agent never causes a
  // question.
  if (!found?.pane.agent || !isAgentPresent(found.pane.agent.state)) return false
  const { agentLinkDestination } = preferences.read()
  const destination =
    agentLinkDestination === 'ask' ? await askForDestination(url, from.window) : agentLinkDestination
  requireSameClient()
  if (destination === 'external') return false
  // After a cancel the destination is undefined and matches neither case, so true is returned and
  // the link opens nowhere.
  if (destination === 'quillfen') {
    await client.openAgentBrowser(found.workspace?.id ?? '', found.tab.id, paneId, url)
  }
  return true
}

/** Undefined when the user wants the link nowhere. */
async function askForDestination(url: string, over: AppWindow): Promise<Destination | undefined> {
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
  // Answer 0 gives 'quillfen' and 1 gives 'external'. Cancel and Escape give 2, which is past the
  // end and so undefined.
  return DESTINATIONS[answer]
}
