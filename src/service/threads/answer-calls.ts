import { parentPort } from 'node:worker_threads'
import { errorMessage } from '../../domain/error-message'
import { Failure } from '../requests/failure'

export type Calls = Record<string, (...values: never[]) => unknown>
export interface Call {
  id: number
  name: string
  values: never[]
}
/** Errors lose their class between threads, so a `Failure` travels as its code. */
export type Answer = { id: number; result: unknown } | { id: number; message: string; code?: string }

/** For the module that a `Thread` runs. */
export function answerCalls(calls: Calls): void {
  const answer = (message: Answer) => parentPort!.postMessage(message)
  parentPort!.on('message', async ({ id, name, values }: Call) => {
    try {
      answer({ id, result: await calls[name]!(...values) })
    } catch (error) {
      answer({ id, message: errorMessage(error), code: error instanceof Failure ? error.code : undefined })
    }
  })
}
