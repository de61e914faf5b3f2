import { quit } from '../../shell/application'
import { askToQuit } from './ask-to-quit'

/** Asks the user once for each wish to quit. After a yes, or an `allow`, nobody is asked any more. */
class QuitConfirmation {
  private state: 'idle' | 'asking' | 'confirmed' = 'idle'

  constructor(
    private readonly ask: () => Promise<boolean>,
    private readonly quit: () => void,
  ) {}

  /** Whether the application may end now. When the user agrees later, it is asked to quit again. */
  intercept(): 'proceed' | 'blocked' {
    if (this.state === 'confirmed') return 'proceed'
    if (this.state === 'idle') void this.confirm()
    return 'blocked'
  }

  allow(): void {
    this.state = 'confirmed'
  }

  private async confirm(): Promise<void> {
    this.state = 'asking'
    let mayQuit = false
    try {
      mayQuit = await this.ask()
    } catch (error) {
      console.error('Quit confirmation failed', error)
    }
    this.state = mayQuit ? 'confirmed' : 'idle'
    if (mayQuit) this.quit()
  }
}

const confirmation = new QuitConfirmation(askToQuit, quit)

export function confirmQuit(): boolean {
  return confirmation.intercept() === 'proceed'
}

/** For what the user has agreed to in another dialog already. */
export function quitWithoutConfirmation(): void {
  confirmation.allow()
  quit()
}

export function quitOnTerminationSignals(): void {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quitWithoutConfirmation)
}
