import { isUuid } from '../uuid'
import { BONJOUR_TYPE, type BonjourHint, type BonjourService } from './bonjour-service'

/** Time, "Add", flags and interface, or else time, interface, "Add" and flags; then domain, type and name. */
const ADDED_INSTANCE = /^\s*\S+\s+(?:Add\s+\d+\s+(\d+)|(\d+)\s+Add\s+\d+)\s+(\S+)\s+(\S+)\s+(\S.*)$/

/** Reads a line of `dns-sd -B`. */
export function parseBrowseLine(line: string): BonjourHint | undefined {
  const [, index, leadingIndex, domain, type, name] = ADDED_INSTANCE.exec(line.trimEnd()) ?? []
  if (type !== `${BONJOUR_TYPE}.`) return undefined
  return { interface: Number(index ?? leadingIndex), domain: domain!, name: name! }
}

/** Reads all that `dns-sd -L` has printed. */
export function parseLookup(hint: BonjourHint, text: string): BonjourService | undefined {
  const [, host, port] = /can be reached at\s+([^\s:]+):(\d+)\s/.exec(text) ?? []
  if (!host) return undefined
  return completeService(hint, host, Number(port), {
    serviceID: /serviceID=(\S{36})/.exec(text)?.[1],
    protocolMajor: /protocolMajor=(\d+)/.exec(text)?.[1],
  })
}

/** Undefined unless the TXT record says which service this is. */
export function completeService(
  hint: BonjourHint,
  host: string,
  port: number,
  { serviceID, protocolMajor }: Record<string, unknown> = {},
): BonjourService | undefined {
  if (!isUuid(serviceID) || typeof protocolMajor !== 'string' || !/^\d+$/.test(protocolMajor))
    return undefined
  const hostname = host.replace(/\.$/, '')
  return { ...hint, hostname, port, serviceId: serviceID, protocolMajor: Number(protocolMajor) }
}
