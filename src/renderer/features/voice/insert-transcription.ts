import { dictatedLine } from '../../../domain/voice/dictated-line'
import { t } from '../../../locales/i18n'
import { typeIntoPane } from '../../model/leases/tab-control'
import { focusPane } from '../../model/selection/select-terminals'
import { currentTab } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'

/** Types a text into the focused terminal, also behind a document, and shows it there for the user to send. */
export async function insertTranscription(text: string): Promise<void> {
  const { tab, paneId } = requireTerminal()
  await typeIntoPane(tab.id, paneId, dictatedLine(text))
  focusPane(paneId)
}

export function requireTerminal() {
  const state = shell.getState()
  const tab = currentTab(state)
  const paneId = state.selectedPaneId ?? tab?.panes[0]?.id
  if (!tab || !paneId) throw new Error(t('app.transcription.noTerminal'))
  return { tab, paneId }
}
