/** The kinds of agents that a machine can tell apart, with what people call them. */
export const AGENT_CATALOG = [
  { kind: 'codex', displayName: 'Codex' },
  { kind: 'claude', displayName: 'Claude Code' },
  { kind: 'agy', displayName: 'Antigravity' },
  { kind: 'aider', displayName: 'Aider' },
  { kind: 'cursor-agent', displayName: 'Cursor Agent' },
  { kind: 'gemini', displayName: 'Gemini CLI' },
  { kind: 'opencode', displayName: 'OpenCode' },
  { kind: 'pi', displayName: 'Pi' },
] as const

/** What the agent calls itself, else what its kind is called. Empty when nothing is known. */
export function agentDisplayName(kind: string, reportedName = ''): string {
  return reportedName || (AGENT_CATALOG.find(agent => agent.kind === kind)?.displayName ?? kind)
}

/** For a row of buttons, one for each agent. */
export function agentShortName(kind: string): string {
  return kind === 'claude' ? 'Claude' : agentDisplayName(kind)
}

export function isAgentKind(kind: string): boolean {
  return AGENT_CATALOG.some(agent => agent.kind === kind)
}
