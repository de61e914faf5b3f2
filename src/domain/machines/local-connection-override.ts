import { isPlainRecord } from '../plain-record'
import { isWholeNumber } from '../whole-number'
import { type ConnectionProfile, HOST_NAME } from './connection-profile'

/** The choices about a saved machine that belong to this device, and never travel with its profile. */
export interface LocalConnectionOverride {
  connectionId: string
  sshConfigAlias?: string
  preferredHostname?: string
  /** The path of a private key. */
  identityReference?: string
  proxyJump?: string
  useSSHAgent: boolean
  lastSuccessfulEndpoint?: string
  /** The local port that each forwarded "host:port" had last. */
  localPortPreferences: Record<string, number>
}

export function defaultOverride(connectionId: string): LocalConnectionOverride {
  return { connectionId, useSSHAgent: true, localPortPreferences: {} }
}

/** The address that ssh dials. */
export function connectionEndpoint(profile: ConnectionProfile, override?: LocalConnectionOverride): string {
  const endpoint =
    override?.sshConfigAlias ||
    override?.preferredHostname ||
    override?.lastSuccessfulEndpoint ||
    profile.hostnames[0]
  if (!endpoint) throw new Error('Connection profile has no SSH endpoint.')
  return endpoint
}

/** The address that worked last counts only as long as the profile names it: its host may have been edited. */
export function overrideInForce(
  { connectionId, hostnames }: ConnectionProfile,
  stored = defaultOverride(connectionId),
): LocalConnectionOverride {
  const { lastSuccessfulEndpoint = '', ...choices } = stored
  return hostnames.includes(lastSuccessfulEndpoint) ? stored : choices
}

/** Whether ssh takes the same way with both, and offers the same key. */
export function isSameWay(one?: LocalConnectionOverride, other?: LocalConnectionOverride): boolean {
  return one?.proxyJump === other?.proxyJump && one?.identityReference === other?.identityReference
}

const REQUIRED_FIELDS = ['connectionId', 'useSSHAgent', 'localPortPreferences']
const TEXT_FIELDS = [
  'sshConfigAlias',
  'preferredHostname',
  'identityReference',
  'proxyJump',
  'lastSuccessfulEndpoint',
]

/** Throws at the first fault. */
export function validateLocalConnectionOverride(value: unknown): asserts value is LocalConnectionOverride {
  if (
    !isPlainRecord(value) ||
    typeof value.connectionId !== 'string' ||
    !/^[0-9a-f-]{36}$/i.test(value.connectionId) ||
    typeof value.useSSHAgent !== 'boolean' ||
    !isPlainRecord(value.localPortPreferences)
  ) {
    throw new Error('Local connection override is invalid.')
  }
  if (!Object.keys(value).every(field => REQUIRED_FIELDS.includes(field) || TEXT_FIELDS.includes(field))) {
    throw new Error('Local connection override contains unsupported fields.')
  }
  for (const field of TEXT_FIELDS) {
    const text = value[field]
    if (text !== undefined && (typeof text !== 'string' || text.length > 2048)) {
      throw new Error(`Local connection override ${field} is invalid.`)
    }
  }
  validateText(value.identityReference, /^\//, 'SSH identity path must be absolute.')
  validateText(value.preferredHostname, HOST_NAME, 'Preferred SSH hostname is invalid.')
  validateText(value.sshConfigAlias, /^[A-Za-z0-9._-]+$/, 'SSH config alias is invalid.')
  validateText(value.lastSuccessfulEndpoint, HOST_NAME, 'Last successful endpoint is invalid.')
  validateProxyJump(value.proxyJump)
  for (const [route, port] of Object.entries(value.localPortPreferences)) {
    if (!/^[A-Za-z0-9._:%-]+:[0-9]+$/.test(route) || !isWholeNumber(port, 1, 65_535)) {
      throw new Error('Local port preference is invalid.')
    }
  }
}

/** One hop. ssh puts its host into a command line of its own, where a leading "-" would make it an option. */
export function validateProxyJump(value: unknown): asserts value is string | undefined {
  validateText(value, /^(?!-|.*@-)[A-Za-z0-9@._:-]+$/, 'ProxyJump is invalid.')
}

function validateText(value: unknown, pattern: RegExp, refusal: string): void {
  if (value !== undefined && (typeof value !== 'string' || !pattern.test(value))) throw new Error(refusal)
}
