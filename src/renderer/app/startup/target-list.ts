import { codexDaemonFix } from '../../features/agents/launch/codex-launch-command'
import type { TargetOpeners } from '../../model/targets/open-target'

/** Where `openTarget` leads, beside panes. */
export const TARGET_OPENERS: TargetOpeners = {
  codexNoDaemonPrompt: pane => codexDaemonFix.open({ pane }),
}
