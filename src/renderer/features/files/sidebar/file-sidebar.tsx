/*
 * Lays out the sidebar: a bar with the worktree picker and the actions of the shown section, tabs
 * to choose a section, and one panel for each. The chosen section is kept in the preferences, so a
 * tab only changes those and the new choice comes back through the shell store. A single refresh,
 * with a single `refreshing` flag, covers the worktrees and all sections, whichever of them asked
 * for it.
 */
import { PanelRight, SquareTerminal, TriangleAlert } from 'lucide-react'
import { Suspense, useId, useState } from 'react'
import { ErrorBoundary } from 'react-error-boundary'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { ViewFailure } from '../../../kit/look/view-notice'
import { WordTabs } from '../../../kit/look/word-tabs'
import { inspectedWorktree, worktreesError } from '../../../model/folders/repository'
import { changePreferences } from '../../../model/preferences/change-preferences'
import { useShell } from '../../../model/state/shell-store'
import { newTerminalTab } from '../../workspaces/new-terminal-tab'
import type { SidebarSection } from './sidebar-section'
import { WorktreePicker } from './worktree-picker'
import './file-sidebar.css'

interface FileSidebarProps {
  /** The first one is shown when the chosen one is not among them. */
  sections: readonly SidebarSection[]
  /**
   * Its promise counts towards the refresh, so the sections see `refreshing` until it has settled.
   */
  onRefreshWorktrees: () => Promise<void>
}

/** The window's third column: the worktree that is looked into, and the sections that do so. */
export function FileSidebar({ sections, onRefreshWorktrees }: FileSidebarProps) {
  const { t } = useTranslator()
  // Prefix for the ids of the tab buttons, by which each panel names the tab that labels it.
  const id = useId()
  const chosenId = useShell(({ preferences }) => preferences.fileSidebarSection)
  // Undefined when no worktree is looked into. The picker and the terminal button are then left
  // out, as a terminal needs a path to open at.
  const worktreePath = useShell(state => inspectedWorktree(state)?.path)
  const error = useShell(worktreesError)
  // The stored id may belong to a section that is not offered here. The list must not be empty,
  // since the first section is the last resort.
  const shown = sections.find(section => section.id === chosenId) ?? sections[0]!
  const [refreshing, setRefreshing] = useState(false)

  const onRefresh = async () => {
    // A press during a running refresh is ignored, not queued.
    if (refreshing) return
    setRefreshing(true)
    // Waits for all of them even if one is rejected. With `Promise.all`, the first rejection would
    // skip the line below and leave the sidebar refreshing for ever. Rejections are not reported
    // here.
    await Promise.allSettled([onRefreshWorktrees(), ...sections.map(section => section.refresh())])
    setRefreshing(false)
  }

  // All panels stay mounted and the others are only hidden, so a section keeps its state while
  // another is shown, and `visible` tells it which case holds. Each has its own error boundary, so
  // one that fails to render leaves the tabs and the other panels working.
  return (
    <div className="file-sidebar">
      <div className="file-sidebar-bar">
        {error && (
          <p className="worktrees-error" role="alert" title={error}>
            <TriangleAlert />
            <span>{error}</span>
          </p>
        )}
        {worktreePath !== undefined && (
          <>
            <WorktreePicker />
            <IconButton label={t('files.sidebar.openTerminal')} onClick={() => newTerminalTab(worktreePath)}>
              <SquareTerminal />
            </IconButton>
          </>
        )}
        {shown.Actions && <shown.Actions refreshing={refreshing} onRefresh={onRefresh} />}
        <IconButton
          label={t('files.sidebar.hide')}
          onClick={() => changePreferences({ fileSidebarOpen: false })}
        >
          <PanelRight />
        </IconButton>
      </div>
      <WordTabs
        tabs={sections.map(section => ({
          tab: section.id,
          name: <section.Title />,
          buttonId: `${id}-${section.id}`,
        }))}
        shown={shown.id}
        onShow={fileSidebarSection => changePreferences({ fileSidebarSection })}
      />
      {sections.map(section => (
        <div
          key={section.id}
          className="file-sidebar-panel"
          role="tabpanel"
          aria-labelledby={`${id}-${section.id}`}
          hidden={section !== shown}
        >
          <ErrorBoundary FallbackComponent={ViewFailure}>
            <Suspense>
              <section.Panel visible={section === shown} refreshing={refreshing} onRefresh={onRefresh} />
            </Suspense>
          </ErrorBoundary>
        </div>
      ))}
    </div>
  )
}
