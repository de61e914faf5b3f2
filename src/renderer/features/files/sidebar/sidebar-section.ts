import type { ComponentType } from 'react'
import type { AppPreferences } from '../../../../domain/preferences/app-preferences'

/** One tab of the file sidebar. */
export interface SidebarSection {
  id: AppPreferences['fileSidebarSection']
  /** The words on its tab. A count stands behind them in a `small`. */
  Title: ComponentType
  /** Stays mounted while another tab is shown. */
  Panel: ComponentType<SidebarPanelProps>
  /** Its buttons in the top bar, while it is shown. */
  Actions?: ComponentType<SidebarRefresh>
  /** Its share of a full refresh. It shows its own failures. */
  refresh(): Promise<void>
}

/** A full refresh reads the worktrees and every section anew. */
export interface SidebarRefresh {
  refreshing: boolean
  onRefresh: () => void
}

export interface SidebarPanelProps extends SidebarRefresh {
  visible: boolean
}
