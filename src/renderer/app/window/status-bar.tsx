import { GitBranchButton } from '../../features/git/branch/git-branch-button'
import './status-bar.css'

/** The strip below the stage. Each item decides for itself whether there is anything to show. */
export function StatusBar() {
  return (
    <footer className="git-status-bar">
      <GitBranchButton />
    </footer>
  )
}
