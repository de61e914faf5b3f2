import type { AlarmPane, AlarmTarget } from '../../../domain/alarms/alarm'
import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { leaveMissingView } from '../selection/leaf-keyboard'
import { revealPane } from '../selection/select-terminals'
import { shell } from '../state/shell-store'
import { showToast } from '../toasts/show-toast'

/** How the window gets to each kind of target other than a pane. A kind without an entry leads nowhere. */
export type TargetOpeners = { [Kind in keyof Targets]?: (value: Targets[Kind]) => unknown }

type Targets = {
  [Target in Exclude<AlarmTarget, AlarmPane> as keyof Target]: Target[keyof Target]
}

let openers: TargetOpeners = {}

export function setTargetOpeners(handed: TargetOpeners): void {
  openers = handed
}

/** Leads the window to what an alarm, a notification or a toast points at. */
export function openTarget(target: AlarmTarget): void {
  if ('paneId' in target) openPane(target)
  else for (const [kind, value] of Object.entries(target)) openers[kind as keyof Targets]?.(value as never)
}

function openPane({ paneId }: AlarmPane): void {
  const { snapshot, connectionState } = shell.getState()
  if (findPaneInSnapshot(snapshot, paneId)) revealPane(paneId)
  else if (connectionState === 'connected') {
    leaveMissingView()
    showToast({
      tone: 'info',
      title: t('shell.notifications.closedPane.title'),
      detail: t('shell.notifications.closedPane.detail'),
    })
  }
}
