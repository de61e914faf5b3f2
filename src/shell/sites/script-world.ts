import type { Protocol } from 'devtools-protocol'
import type { Session } from '../chromium/protocol'

/**
 * A world of scripts in one document of a site. Chromium numbers them anew in each process, and while a frame goes from
 * one process to another, the number of ours can be that of the site's own. So code gets there only by way of the
 * world's global object, which no other process knows.
 */
export class ScriptWorld {
  readonly #session: Session
  readonly #objectId: string

  private constructor(session: Session, objectId: string) {
    this.#session = session
    this.#objectId = objectId
  }

  /** Of the frame's present document. Rejects when another one takes its place meanwhile. */
  static async open(session: Session, frameId: string, worldName: string): Promise<ScriptWorld> {
    // Chromium gives the same world for a name as long as the document lives.
    const find = () => session.send('Page.createIsolatedWorld', { frameId, worldName })
    const { executionContextId: contextId } = await find()
    const [{ result }, found] = await Promise.all([
      session.send('Runtime.evaluate', { contextId, expression: 'globalThis' }),
      find(),
    ])
    if (!result.objectId || found.executionContextId !== contextId) throw new Error('Cannot find context')
    return new ScriptWorld(session, result.objectId)
  }

  /** Gives the value of an expression. */
  run(expression: string): Promise<Protocol.Runtime.CallFunctionOnResponse> {
    return this.call(`function () { return (${expression}\n) }`, [])
  }

  /** The values are no part of the code, which developer tools keep and show. */
  call(
    functionDeclaration: string,
    values: readonly unknown[],
  ): Promise<Protocol.Runtime.CallFunctionOnResponse> {
    return this.#session.send('Runtime.callFunctionOn', {
      objectId: this.#objectId,
      functionDeclaration,
      arguments: values.map(value => ({ value })),
      awaitPromise: true,
      returnByValue: true,
    })
  }

  /** For one that is not used any more, while its document may live on. */
  release(): void {
    this.#session.send('Runtime.releaseObject', { objectId: this.#objectId })
  }
}
