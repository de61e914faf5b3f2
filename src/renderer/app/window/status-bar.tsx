import { GitBranchButton } from '../../features/git/branch/git-branch-button'
import { SystemMetricsButton } from '../../features/machines/figures/system-metrics-button'
import { RoutesButton } from '../../features/machines/routes/routes-button'
import { QuotaIndicator } from '../../features/usage/quota/quota-indicator'
import './status-bar.css'

/** The strip below the stage. Each item decides for itself whether there is anything to show. */
export function StatusBar() {
  return (
    <footer className="git-status-bar">
      <QuotaIndicator />
      <GitBranchButton />
      <RoutesButton />
      <SystemMetricsButton />
    </footer>
  )
}
