/*
 * Draws an agent's state as a hexagon, with one label serving as accessible name and tooltip. The
 * activity decides which layers are drawn, and the state itself becomes the style class.
 */
import type { AgentState } from '../../../domain/agents/agent'
import { agentActivity, agentStatusLabelKey } from '../../../domain/agents/agent-activity'
import { useTranslator } from '../localization/use-translator'
import './agent-status-indicator.css'

/**
 * Centred on (8, 8) in the 16 by 16 view box. All layers use this one outline, so they lie exactly
 * over each other.
 */
const HEXAGON = 'M8 1.8 13.4 4.9V11.1L8 14.2 2.6 11.1V4.9Z'

/** The mark of an agent's state, told apart by shape and motion as well as by colour. */
export function AgentStatusIndicator({ state }: { state: AgentState }) {
  const { t } = useTranslator()
  const label = t(agentStatusLabelKey(state))
  // Work in progress gets an arc over a track; its path length of 100 lets dashes be given in
  // percent of the outline. Other activities get the core, with a ping beneath it for "caution".
  const activity = agentActivity(state)

  return (
    <svg
      className={`agent-status-indicator ${agentStateClass(state)}`}
      viewBox="0 0 16 16"
      role="img"
      aria-label={label}
    >
      <title>{label}</title>
      {activity === 'working' ? (
        <>
          <path className="track" d={HEXAGON} />
          <path className="arc" pathLength="100" d={HEXAGON} />
        </>
      ) : (
        <>
          {activity === 'caution' && <path className="ping" d={HEXAGON} />}
          <path className="core" d={HEXAGON} />
        </>
      )}
    </svg>
  )
}

/**
 * Each underscore becomes a hyphen, so a state of the form A_B gives the class `a-b`.
 */
function agentStateClass(state: AgentState): string {
  return state.toLowerCase().replaceAll('_', '-')
}
