import { parseJson } from '../parse-json'
import { fieldsOf, isPlainRecord } from '../plain-record'
import type { Agent } from './agent'

/** What the user calls conversations of agents, by `agentNameKey`, the newest last. */
export type AgentNames = Readonly<Record<string, string>>

const MAX_AGENT_NAMES = 200
export const MAX_AGENT_NAME_CHARS = 80
const MAX_AGENT_KEY_CHARS = 400
const INVALID_NAMES = 'Agent names are invalid.'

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

/** Takes names from another process, all or none. */
export function parseAgentNames(value: unknown): AgentNames {
  if (!isPlainRecord(value)) throw new Error(INVALID_NAMES)
  const entries = Object.entries(value)
  if (entries.length > MAX_AGENT_NAMES) throw new Error('Too many agent names.')
  const isValid = ([key, name]: [string, unknown]) =>
    isTextWithin(key, MAX_AGENT_KEY_CHARS) && isTextWithin(name, MAX_AGENT_NAME_CHARS)
  if (!entries.every(isValid)) throw new Error(INVALID_NAMES)
  return Object.fromEntries(entries) as AgentNames
}

function isTextWithin(value: unknown, most: number): boolean {
  return typeof value === 'string' && value.trim() !== '' && value.length <= most
}

/** Reads what the page stored; anything else than names is left out. */
export function readAgentNames(text: string | null): AgentNames {
  const stored = parseJson(text ?? '')
  const entries = Object.entries(fieldsOf(stored))
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string' && entry[1] !== ''),
  )
}
