import { spawn } from 'node:child_process'
import { hostname, userInfo } from 'node:os'
import {
  announcedName,
  BONJOUR_DOMAIN,
  BONJOUR_NAME,
  BONJOUR_TYPE,
} from '../../domain/discovery/bonjour-service'
import { networkAddresses, openMulticast } from '../../infrastructure/discovery/multicast'
import { PROTOCOL_MAJOR } from '../../infrastructure/wire/protocol-versions'

/** What DNS allows for one part of a name. */
const LONGEST_NAME_BYTES = 63

/** An announcement is good for as long as this stays the same. */
export function networkPlace(sshPort: number): string {
  return [hostname(), sshPort, ...networkAddresses()].join(' ')
}

/** Publishes the record by which clients find this service, and returns how to end that. */
export function announce(serviceId: string, port: number, onError: (error: Error) => void): () => void {
  const [machine = ''] = hostname().split('.')
  const name = Buffer.from(announcedName(userInfo().username, machine)).toString(
    'utf8',
    0,
    LONGEST_NAME_BYTES,
  )
  const txt = { serviceID: serviceId, protocolMajor: String(PROTOCOL_MAJOR) }

  if (process.platform === 'darwin') {
    const entries = Object.entries(txt).map(([key, value]) => `${key}=${value}`)
    const words = ['-R', name, BONJOUR_TYPE, BONJOUR_DOMAIN, String(port), ...entries]
    const child = spawn('/usr/bin/dns-sd', words, { stdio: 'ignore' }).on('error', onError)
    return () => child.kill()
  }
  const speakers = openMulticast(networkAddresses(), onError)
  for (const speaker of speakers) {
    // Probing, each speaker would hear the others and take the name for a stranger's.
    speaker.publish({ name, type: BONJOUR_NAME, port, host: `${machine}.local`, txt, probe: false })
  }
  return () => {
    for (const speaker of speakers) speaker.destroy()
  }
}
