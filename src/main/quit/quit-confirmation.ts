import { quit } from '../../shell/application'

/** The user is asked once for each wish to quit, and after a yes no more. */
let state: 'idle' | 'asking' | 'confirmed' = 'idle'

/** Whether the application may end now. When the user agrees later, it is asked to quit again. */
export function confirmQuit(ask: () => Promise<boolean>): boolean {
  if (state === 'confirmed') return true
  if (state === 'idle') void confirm(ask)
  return false
}

async function confirm(ask: () => Promise<boolean>): Promise<void> {
  state = 'asking'
  try {
    if (await ask()) return quitWithoutConfirmation()
  } catch (error) {
    console.error('Quit confirmation failed', error)
  }
  state = 'idle'
}

/** For what the user has agreed to in another dialog already. */
export function quitWithoutConfirmation(): void {
  allowQuit()
  quit()
}

/** Lets the next wish to quit go on without a question. Returns how to ask again, should nothing come of it. */
export function allowQuit(): () => void {
  state = 'confirmed'
  return () => {
    state = 'idle'
  }
}

export function quitOnTerminationSignals(): void {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quitWithoutConfirmation)
}
