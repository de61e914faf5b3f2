import type { TargetOpeners } from '../../model/targets/open-target'

/** Where `openTarget` leads, beside panes. */
export const TARGET_OPENERS: TargetOpeners = {}
