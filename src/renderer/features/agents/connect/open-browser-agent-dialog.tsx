/*
 * Shows the agent dialog for the browser tab named in the slot, loading its code on first use and
 * remounting it when the tab changes.
 */
import { lazy, Suspense } from 'react'
import { browserAgentDialog } from '../../browser/agent/browser-agent-dialog-slot'
import { useBrowserTab } from '../../browser/tabs/browser-tabs'

const BrowserAgentDialog = lazy(async () => ({
  default: (await import('./browser-agent-dialog')).BrowserAgentDialog,
}))

export function OpenBrowserAgentDialog() {
  const tab = useBrowserTab(browserAgentDialog.use() ?? '')
  return (
    tab && (
      <Suspense>
        <BrowserAgentDialog key={tab.id} tab={tab} />
      </Suspense>
    )
  )
}
