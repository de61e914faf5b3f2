/*
 * Turns a tally of agents into small numbered badges, one for each listed activity that has any
 * agents, and draws nothing if none has.
 */
import type { AgentTally } from '../../../domain/agents/agent-activity'
import { useTranslator } from '../../kit/localization/use-translator'
import './workspace-agent-badges.css'

/**
 * The order here is the order of the badges and of the spoken label.
 */
const BADGES = [
  ['caution', 'agents.badges.needsAttention'],
  ['done', 'agents.badges.completed'],
  ['working', 'agents.badges.working'],
] as const

/** How many agents want the user, have finished or work. Idle ones are not counted. */
export function WorkspaceAgentBadges({ tally }: { tally: AgentTally }) {
  // As an image the group is read out by its label alone, since bare numbers would not tell what
  // they count.
  const { t } = useTranslator()
  const shown = BADGES.filter(([activity]) => tally[activity] > 0)
  if (shown.length === 0) return null

  return (
    <span
      className="workspace-agent-badges"
      role="img"
      aria-label={shown.map(([activity, key]) => t(key, { count: tally[activity] })).join(', ')}
    >
      {shown.map(([activity]) => (
        <span key={activity} className={activity}>
          {tally[activity]}
        </span>
      ))}
    </span>
  )
}
