import { lookup } from 'node:dns'
import type { Service } from 'bonjour-service'
import { BONJOUR_DOMAIN, BONJOUR_NAME, type BonjourService } from '../../domain/discovery/bonjour-service'
import { completeService } from '../../domain/discovery/read-answers'
import { networkAddresses, openMulticast } from './multicast'

/** Anybody can answer, and with any text as the host. */
const LOCAL_NAME = /^\w[\w.-]*\.local$/i

/** Needs no daemon on this computer. */
export async function discoverByMulticast(timeoutMs: number): Promise<BonjourService[]> {
  const found = new Map<string, BonjourService>()
  const note = ({ name, host, port, txt, referer }: Service) => {
    const service = completeService({ interface: 0, domain: BONJOUR_DOMAIN, name }, host, port, txt)
    if (!service || !referer) return
    const key = `${service.serviceId}:${name}`
    if (found.has(key)) return
    // Many systems cannot resolve ".local" names, and some take long to say so.
    found.set(key, { ...service, hostname: referer.address })
    if (LOCAL_NAME.test(service.hostname))
      lookup(service.hostname, failure => failure || found.set(key, service))
  }

  let speakers: ReturnType<typeof openMulticast> = []
  try {
    await new Promise((resolve, reject) => {
      speakers = openMulticast(networkAddresses(), reject)
      // A second machine of the same name counts as a change of the first.
      for (const speaker of speakers) speaker.find({ type: BONJOUR_NAME }, note).on('txt-update', note)
      setTimeout(resolve, timeoutMs)
    })
    return [...found.values()]
  } finally {
    for (const speaker of speakers) speaker.destroy()
  }
}
