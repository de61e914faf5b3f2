import { errorMessage } from '../domain/error-message'

/** Each verb loads only what it needs: clients wait for the probe, and people for the first key they type. */
async function main([verb = '', ...words]: string[]): Promise<void> {
  switch (verb) {
    case 'probe': {
      const { probe } = await import('./installation/probe')
      console.log(JSON.stringify(probe()))
      return
    }
    case 'install-user-service': {
      const { installUserService } = await import('./installation/install-user-service')
      await installUserService(words[0] ?? '')
      return
    }
    case 'terminate-user-service': {
      const { terminateUserService } = await import('./installation/terminate-user-service')
      await terminateUserService()
      return
    }
    case 'bridge': {
      const { bridgeToService } = await import('./bridge')
      await bridgeToService()
      return
    }
    case 'run': {
      const { runService } = await import('./run-service')
      await runService()
      return
    }
    default:
      throw new Error(
        'Usage: quilfen-service probe | install-user-service <keeper> | terminate-user-service | bridge --stdio | run',
      )
  }
}

try {
  await main(process.argv.slice(2))
} catch (error) {
  console.error(errorMessage(error))
  // What has begun already, such as listening, would keep it alive without an answer to anybody.
  process.exit(1)
}
