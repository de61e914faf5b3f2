import type { Quilfen } from '../../../bridges/quilfen'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { t } from '../../../locales/i18n'

/** A pane whose terminal the service could not restore. */
interface RestorationIssue {
  /** The pane's id. */
  id: string
  tabName: string
  layoutVersion: string
}

export function restorationIssuePanes(snapshot: ServiceSnapshot | null): RestorationIssue[] {
  if (!snapshot) return []
  const tabs = [...snapshot.workspaces.flatMap(({ sessionTabs }) => sessionTabs), ...snapshot.temporaryTabs]
  return tabs.flatMap(tab =>
    tab.panes
      .filter(pane => pane.restorationIssue)
      .map(({ id }) => ({
        id,
        tabName: tab.name || t('shell.terminal.untitledTab'),
        layoutVersion: tab.layoutVersion,
      })),
  )
}

/** Closes those of the panes that are still beyond restoring. One whose process runs after all stays open. */
export async function closeUnavailableTerminals(
  paneIds: readonly string[],
  client: Pick<Quilfen, 'prepareClosePane' | 'closePane'>,
  fetchSnapshot: () => Promise<ServiceSnapshot>,
): Promise<void> {
  for (const paneId of paneIds) {
    // Each close gives the tab a new layout version.
    const issue = restorationIssuePanes(await fetchSnapshot()).find(({ id }) => id === paneId)
    if (!issue) continue
    const { processRunning, token } = await client.prepareClosePane(paneId, issue.layoutVersion)
    if (!processRunning) await client.closePane(paneId, issue.layoutVersion, token)
  }
}
