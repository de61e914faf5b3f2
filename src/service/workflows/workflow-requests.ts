/*
 * Takes workflow calls from windows and agents and hands them to the workflows, whose module is
 * imported only on demand. A window's JSON is parsed and given an origin before it reaches `call`,
 * which agents' verbs use directly. As long as the folder does not exist and nothing has been
 * opened, a few listing actions get a fixed empty answer; any other action opens the workflows
 * first.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { readUntilKnown } from '../../domain/share-reads'
import { isWorkflowAction, type WorkflowAction } from '../../domain/workflows/workflow-operations'
import type { WorkflowOrigin } from '../../domain/workflows/workflow-records'
import { invalidArgument } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import type { openWorkflows, WorkflowSurroundings } from './open-workflows'

/** Loads the workflows when there are some, or when somebody begins with them. */
export class WorkflowAccess {
  private readonly folder: string
  /**
   * Set before the opening has settled, so that `close` can also wait for one that is still under
   * way.
   */
  private opened: ReturnType<typeof openWorkflows> | undefined
  private readonly open = readUntilKnown(async () => {
    const { openWorkflows } = await import('./open-workflows')
    this.opened = openWorkflows(this.surroundings)
    return this.opened
  })

  constructor(private readonly surroundings: WorkflowSurroundings) {
    this.folder = surroundings.paths.workflows
    // A constructor cannot wait, and without the catch a failed opening would be an unhandled
    // rejection, which ends a Node process by default.
    if (this.isUsed()) this.open().catch(error => console.error('The workflows cannot be opened:', error))
  }

  /** Answers as JSON. */
  async call(action: string, given: Record<string, unknown>, origin: WorkflowOrigin): Promise<string> {
    if (!isWorkflowAction(action)) throw invalidArgument(`Workflows have no such action: ${action}`)
    // `save`, for instance, has no empty answer, and so it opens the workflows even when there is
    // no folder yet.
    const nothing = this.isUsed() ? undefined : this.emptyAnswer(action)
    if (nothing) return JSON.stringify(nothing)
    const { calls } = await this.open()
    return JSON.stringify(await calls[action](given, origin))
  }

  async close(): Promise<void> {
    // An opening that failed left nothing to close, so its error must not make the closing fail as
    // well.
    const opened = await this.opened?.catch(() => undefined)
    await opened?.close()
  }

  private isUsed(): boolean {
    return this.opened !== undefined || existsSync(this.folder)
  }

  /** What every window asks as soon as it opens. */
  private emptyAnswer(action: WorkflowAction): object | undefined {
    switch (action) {
      case 'list':
        return { workflows: [], attention: 0, definitionsDirectory: join(this.folder, 'definitions') }
      case 'run_list':
        return { runs: [] }
      case 'once_list':
        return { scheduled: [], history: [] }
      default:
        return undefined
    }
  }
}

/** From windows, and so from the person, unless a client says that it passes on what an agent asks for. */
export function workflowRequests(workflows: WorkflowAccess) {
  return {
    async workflow({ action, argumentsJson }) {
      const given = parseJson(argumentsJson)
      if (!isPlainRecord(given)) throw invalidArgument('The arguments must be a record.')
      return { workflowJson: await workflows.call(action, given, given.origin === 'mcp' ? 'mcp' : 'ui') }
    },
  } satisfies Partial<RequestHandlers>
}
