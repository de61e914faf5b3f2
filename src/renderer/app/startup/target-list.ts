/*
 * Connects `openTarget` with the features that can show a target. Each key names a field of the
 * target, and its function gets that field's value.
 */
import { resolveSettingsPage } from '../../../domain/settings/settings-pages'
import { codexDaemonFix } from '../../features/agents/launch/codex-launch-command'
import { agentManagement } from '../../features/agents/management/agent-management'
import { openNotificationsOf } from '../../features/notifications/notification-list'
import { openSettings } from '../../features/settings/settings-store'
import { openWorkflows } from '../../features/workflows/workflows-shown'
import type { TargetOpeners } from '../../model/targets/open-target'

/** Where `openTarget` leads, beside panes. */
export const TARGET_OPENERS: TargetOpeners = {
  notificationHistory: openNotificationsOf,
  workflowRunId: openWorkflows,
  // The name decides both the window and the tab. Pages outside the settings window open in agent
  // management; a null `settingId` points to no single setting.
  settingsPage: name => {
    const page = resolveSettingsPage(name)
    if (page.window === 'settings') openSettings({ tab: page.tab, settingId: null })
    else agentManagement.open(page.tab)
  },
  codexNoDaemonPrompt: pane => codexDaemonFix.open({ pane }),
}
