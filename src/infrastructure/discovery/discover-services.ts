import type { BonjourService } from '../../domain/discovery/bonjour-service'
import { discoverByDnsSd } from './dns-sd'
import { discoverByMulticast } from './multicast-browser'

/** One pass over the local network, which listens for that long. */
export function discoverBonjourServices(timeoutMs = 1500): Promise<BonjourService[]> {
  return process.platform === 'darwin' ? discoverByDnsSd(timeoutMs) : discoverByMulticast(timeoutMs)
}
