/*
 * Shows the right sidebar with its resizable edge and its tabs for files, changes and history. It
 * is drawn only while the preferences have it open, and closing it unmounts everything in it.
 */
import { historySection } from '../../features/agents/history/history-section'
import { FileSidebar } from '../../features/files/sidebar/file-sidebar'
import { filesSection } from '../../features/files/sidebar/files-section'
import type { SidebarSection } from '../../features/files/sidebar/sidebar-section'
import { changesSection } from '../../features/git/changes/changes-section'
import { refreshRepository } from '../../features/git/load-repository'
import { useTranslator } from '../../kit/localization/use-translator'
import { machineId } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { SidebarResizer } from './sidebar-resizer'

/** The sidebar's tabs, from left to right. */
const SIDEBAR_SECTIONS: readonly SidebarSection[] = [filesSection, changesSection, historySection]

/**
 * The machine's id is the key of `FileSidebar`, so a switch to another machine mounts it afresh
 * and no component state carries over from the previous one.
 */
export function RightSidebar() {
  const { t } = useTranslator()
  const isOpen = useShell(({ preferences }) => preferences.fileSidebarOpen)
  const machine = useShell(machineId)
  // Stands below the hooks because their order must not depend on whether the sidebar is open.
  if (!isOpen) return null

  return (
    <aside className="file-sidebar-shell" aria-label={t('app.sidebar.right')} data-guide="right-sidebar">
      <SidebarResizer side="files" />
      <FileSidebar key={machine} sections={SIDEBAR_SECTIONS} onRefreshWorktrees={refreshRepository} />
    </aside>
  )
}
