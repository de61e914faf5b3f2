import { asOne } from '../../../domain/as-one'
import { subscribeServiceEvent } from './service-events'

/** For what may have changed unnoticed while the user was elsewhere, or the machine could not reach one of its drives. */
export function whenOutdated(readAgain: () => unknown): () => void {
  addEventListener('focus', readAgain)
  return asOne(
    () => removeEventListener('focus', readAgain),
    subscribeServiceEvent(event => {
      if (event.kind === 'stateChanged' && event.reason === 'RESYNC_REQUIRED') readAgain()
    }),
  )
}
