import { featureStore } from '../../model/state/feature-store'

interface RailState {
  /** The workspaces whose tabs without agents are listed. */
  expandedTabLists: readonly string[]
  /** The agents show the numbers of their shortcuts. */
  agentShortcutHintVisible: boolean
  /** The time, minutes behind at most. It tells which agents have been idle for long. */
  now: number
}

export const rail = featureStore<RailState>(() => ({
  expandedTabLists: [],
  agentShortcutHintVisible: false,
  now: Date.now(),
}))
