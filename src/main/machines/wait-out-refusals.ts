import { setTimeout as sleep } from 'node:timers/promises'
import { errorMessage } from '../../domain/error-message'

const REFUSALS_LAST_MS = 31_000
const MOST_TRIES = 3

/**
 * For what follows a connection that has just been let in. Firewalls refuse whoever connects six times within half a
 * minute, as an install does, and count each further try.
 */
export async function waitOutRefusals<Answer>(connect: () => Promise<Answer>): Promise<Answer> {
  for (let tries = 1; ; tries++) {
    try {
      return await connect()
    } catch (error) {
      const isRefused = /^(ssh: connect to host .*refused|No SSH server answers)/m.test(errorMessage(error))
      if (!isRefused || tries === MOST_TRIES) throw error
    }
    await sleep(REFUSALS_LAST_MS)
  }
}
