import { codexDaemonFix } from '../../features/agents/launch/codex-launch-command'
import { openNotificationsOf } from '../../features/notifications/notification-list'
import type { TargetOpeners } from '../../model/targets/open-target'

/** Where `openTarget` leads, beside panes. */
export const TARGET_OPENERS: TargetOpeners = {
  notificationHistory: openNotificationsOf,
  codexNoDaemonPrompt: pane => codexDaemonFix.open({ pane }),
}
