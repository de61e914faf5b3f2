import { parseJson } from '../parse-json'
import { isPlainRecord } from '../plain-record'
import type { Agent } from './agent'

/** What the user calls conversations of agents, by `agentNameKey`, the newest last. */
export type AgentNames = Readonly<Record<string, string>>

const MAX_AGENT_NAMES = 200
export const MAX_AGENT_NAME_CHARS = 80

export function agentNameKey({ paneId, kind, sessionId }: Agent): string {
  return [paneId, kind, sessionId].join('\0')
}

/** An empty name is taken away. Of too many, the oldest go. */
export function renameAgentInNames(names: AgentNames, key: string, name: string): AgentNames {
  const newName = name.trim().slice(0, MAX_AGENT_NAME_CHARS)
  if (newName === (names[key] ?? '')) return names
  const others = Object.entries(names).filter(([other]) => other !== key)
  return Object.fromEntries(newName ? [...others.slice(1 - MAX_AGENT_NAMES), [key, newName]] : others)
}

/** A name given before its conversation's id was known follows it, unless that has a name already. */
export function rekeyAgentNames(names: AgentNames, agents: readonly Agent[]): AgentNames {
  let rekeyed = names
  for (const agent of agents) {
    const formerKey = agentNameKey({ ...agent, sessionId: '' })
    const { [formerKey]: name, ...others } = rekeyed
    if (agent.sessionId && name)
      rekeyed = { ...others, [agentNameKey(agent)]: others[agentNameKey(agent)] ?? name }
  }
  return rekeyed
}

/** Reads what the page stored; anything else than names is left out. */
export function readAgentNames(text: string | null): AgentNames {
  const stored = parseJson(text ?? '')
  const entries = Object.entries(isPlainRecord(stored) ? stored : {})
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string' && entry[1] !== ''),
  )
}
