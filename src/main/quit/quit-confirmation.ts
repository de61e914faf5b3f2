import { constants } from 'node:os'
import { quit } from '../../shell/application'
import { PRODUCT_NAME } from '../product'

/** The user is asked once for each wish to quit, and after a yes no more. */
let state: 'idle' | 'asking' | 'confirmed' | 'finishing' | 'finished' = 'idle'
let lastWork: () => Promise<void> | undefined = () => undefined

/** For what has to be done between the yes and the end, while there are still windows. It has to end by itself. */
export function finishBeforeQuit(work: typeof lastWork): void {
  lastWork = work
}

/** Whether the application may end now. When the user agrees later, it is asked to quit again. */
export function confirmQuit(ask: () => Promise<boolean>): boolean {
  if (state === 'idle') void quitWhenAgreed(ask)
  if (state === 'confirmed') finish()
  return state === 'finished'
}

function finish(): void {
  const work = lastWork()
  state = work ? 'finishing' : 'finished'
  void work?.finally(() => {
    state = 'finished'
    quit()
  })
}

async function quitWhenAgreed(ask: () => Promise<boolean>): Promise<void> {
  if (await agreeToQuit(ask)) quit()
}

/** Asks the user, after whose yes the next wish to quit goes on without a question. */
export async function agreeToQuit(ask: () => Promise<boolean>): Promise<boolean> {
  state = 'asking'
  try {
    if (await ask()) {
      allowQuit()
      return true
    }
  } catch (error) {
    console.error('Quit confirmation failed', error)
  }
  state = 'idle'
  return false
}

/** For what the user has agreed to in another dialog already. */
export function quitWithoutConfirmation(): void {
  allowQuit()
  quit()
}

/** Lets the next wish to quit go on without a question. Returns how to ask again, should nothing come of it. */
export function allowQuit(): () => void {
  if (state !== 'finishing') state = 'confirmed'
  return () => {
    state = 'idle'
  }
}

/** Only Control+C comes from the user. Whatever else ends the application has to leave a trace. */
export function quitOnTerminationSignals(): void {
  process.on('SIGINT', quitWithoutConfirmation)
  for (const signal of ['SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      console.error(`${PRODUCT_NAME} has been told to end by ${signal}.`)
      process.exitCode = 128 + constants.signals[signal]
      quitWithoutConfirmation()
    })
  }
}
