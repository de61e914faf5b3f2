import { Worker } from 'node:worker_threads'
import { Failure } from '../requests/failure'
import type { Answer, Calls } from './answer-calls'

/** Long work beside the loop that carries keys. The thread starts with the first call, and again after its end. */
export class Thread<Offered extends Calls> {
  private worker: Worker | undefined
  private readonly waiting = new Map<number, { resolve(result: never): void; reject(error: Error): void }>()
  private lastId = 0

  /** The source is imported with "?thread" from a module that calls `answerCalls`. */
  constructor(private readonly source: string) {}

  call<Name extends keyof Offered>(
    name: Name,
    ...values: Parameters<Offered[Name]>
  ): Promise<Awaited<ReturnType<Offered[Name]>>> {
    return new Promise((resolve, reject) => {
      const id = ++this.lastId
      this.worker ??= this.start()
      this.worker.postMessage({ id, name, values })
      this.waiting.set(id, { resolve, reject })
    })
  }

  /** Stops even an endless loop. Calls without an answer fail with the reason. */
  end(reason = new Error('The work was stopped.')): void {
    void this.worker?.terminate()
    this.worker = undefined
    for (const { reject } of this.waiting.values()) reject(reason)
    this.waiting.clear()
  }

  private start(): Worker {
    const worker = new Worker(this.source, { eval: true, execArgv: [] })
    worker.on('message', answer => this.hear(answer))
    worker.on('error', error => worker === this.worker && this.end(error))
    return worker
  }

  private hear(answer: Answer): void {
    const caller = this.waiting.get(answer.id)
    this.waiting.delete(answer.id)
    if ('result' in answer) caller?.resolve(answer.result as never)
    else caller?.reject(answer.code ? new Failure(answer.code, answer.message) : new Error(answer.message))
  }
}
