import { errorMessage } from '../../domain/error-message'
import { isAccountHome } from '../resolved-path'
import type { ServicePaths } from '../service-paths'
import { readServiceId } from '../state/service-id'
import { answeringSSHPort } from './ssh-port'

/** Each look leaves a line in the log of the SSH server. */
const LOOK_EVERY_MS = 5 * 60_000

/** Tells the local network of this service, as long as an SSH server leads to it. Returns how to stop. */
export function keepAnnounced(paths: ServicePaths): () => void {
  // A login by SSH arrives in the account's own home folder, and finds no service that lives elsewhere.
  if (!isAccountHome() && process.env.QUILFEN_ANNOUNCE !== '1') return () => {}

  let announced: { place: string; end: () => void } | undefined
  const withdraw = () => {
    announced?.end()
    announced = undefined
  }
  const tryLater = (error: unknown) => {
    console.error(`The service cannot announce itself: ${errorMessage(error)}`)
    withdraw()
  }
  const look = async () => {
    const port = await answeringSSHPort(paths.sshPort)
    if (port === undefined) return withdraw()
    const { announce, networkPlace } = await import('./announce')
    const place = networkPlace(port)
    if (announced?.place === place) return
    withdraw()
    announced = { place, end: announce(readServiceId(paths.serviceId), port, tryLater) }
  }

  const timer = setInterval(() => look().catch(tryLater), LOOK_EVERY_MS)
  look().catch(tryLater)
  return () => {
    clearInterval(timer)
    withdraw()
  }
}
