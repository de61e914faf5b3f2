import {
  AGENT_INTEGRATION_PROVIDERS,
  AGENT_INTEGRATION_SKILLS,
  type AgentIntegrationProvider,
  type AgentIntegrationSkill,
} from '../../domain/agents/agent-integration'
import { isAgentSessionId } from '../../domain/agents/launch-agents'
import { isPlainRecord } from '../../domain/plain-record'
import { isUuid } from '../../domain/uuid'
import { isWholeNumber } from '../../domain/whole-number'

/**
 * Checks of what pages send. Each gives the value back, or throws the sentence with which the request fails;
 * `name` is what that sentence calls the argument. Nothing is corrected.
 */

export function requireObject(value: unknown): Record<string, unknown> {
  if (!isPlainRecord(value)) throw new Error('Invalid IPC payload.')
  return value
}

export function requireId(value: unknown, name: string): string {
  if (!isUuid(value)) throw new Error(`Invalid ${name}.`)
  return value
}

/** The members of a payload that have to be ids, and nothing else of it. */
export function requireIds<Name extends string>(
  payload: Record<string, unknown>,
  ...names: Name[]
): Record<Name, string> {
  return requireEach(payload, names, requireId)
}

/** A number of 64 bits as decimal text. Small ones may come as numbers. */
export function requireIntegerString(value: unknown, name: string): string {
  const text = typeof value === 'number' ? String(value) : value
  if (typeof text !== 'string' || !/^[0-9]+$/.test(text)) throw new Error(`Invalid ${name}.`)
  return text
}

export function requireIntegerStrings<Name extends string>(
  payload: Record<string, unknown>,
  ...names: Name[]
): Record<Name, string> {
  return requireEach(payload, names, requireIntegerString)
}

/** A number of rows or columns. */
export function requireDimension(value: unknown, name: string): number {
  if (!isWholeNumber(value, 1, 10_000)) throw new Error(`Invalid ${name}.`)
  return value
}

/** The token that a confirmation handed out. */
export function requireToken(value: unknown): string {
  if (typeof value !== 'string' || !/^[0-9a-f-]{36}$/i.test(value)) {
    throw new Error('Invalid confirmation token.')
  }
  return value
}

export function requireAbsolutePath(value: unknown): string {
  if (!isAbsolutePath(value)) throw new Error('Invalid resource path.')
  return value
}

/** The same check in the words of the explorer's channels. */
export function requireFilePath(value: unknown): string {
  if (!isAbsolutePath(value)) throw new Error('Invalid file path.')
  return value
}

/** The paths without repeated ones. */
export function requireLocalUploadPaths(value: unknown): string[] {
  if (!Array.isArray(value) || value.length === 0 || value.length > 256) {
    throw new Error('Invalid local upload selection.')
  }
  return [...new Set(value.map(requireAbsolutePath))]
}

export function requireRecoveryScope(value: unknown): string {
  if (typeof value !== 'string' || value === '' || value.length > 512 || value.includes('\0')) {
    throw new Error('Invalid document recovery scope.')
  }
  return value
}

export function requireString(value: unknown, name: string): string {
  if (typeof value !== 'string') throw new Error(`${name} is invalid.`)
  return value
}

export function requireText(value: unknown, least: number, most: number, refusal: string): string {
  if (typeof value !== 'string' || value.length < least || value.length > most) throw new Error(refusal)
  return value
}

export function requireBoolean(value: unknown, refusal: string): boolean {
  return requireOneOf(value, [true, false], refusal)
}

export function requireOneOf<Value>(value: unknown, known: readonly Value[], refusal: string): Value {
  if (!known.includes(value as Value)) throw new Error(refusal)
  return value as Value
}

export function requirePort(value: unknown): number {
  if (!isWholeNumber(value, 1, 65_535)) throw new Error('Invalid TCP port.')
  return value
}

export function requireAgentSessionId(provider: string, value: unknown): string {
  if (typeof value !== 'string' || !isAgentSessionId(provider, value)) throw new Error('Invalid sessionId.')
  return value
}

export function requireAgentIntegrationProvider(value: unknown): AgentIntegrationProvider {
  return requireOneOf(value, AGENT_INTEGRATION_PROVIDERS, 'Unsupported agent integration provider.')
}

export function requireAgentIntegrationSkill(value: unknown): AgentIntegrationSkill {
  return requireOneOf(value, AGENT_INTEGRATION_SKILLS, 'Agent integration skill is invalid.')
}

function isAbsolutePath(value: unknown): value is string {
  return typeof value === 'string' && value.startsWith('/') && !value.includes('\0') && value.length <= 4096
}

function requireEach<Name extends string>(
  payload: Record<string, unknown>,
  names: Name[],
  require: (value: unknown, name: string) => string,
): Record<Name, string> {
  const entries = names.map(name => [name, require(payload[name], name)])
  return Object.fromEntries(entries) as Record<Name, string>
}
