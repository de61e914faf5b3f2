import { conversationKey } from '../agent-history/conversation'
import { StateFile } from '../state/state-file'
import { stringArray } from '../state/value-readers'

const MOST_KEPT = 5000

/** The conversations of agents in workflows. The agents keep them like any other, but nobody had them. */
export class WorkflowConversations {
  private readonly file: StateFile<string[]>

  constructor(path: string) {
    this.file = new StateFile(path, [], stringArray)
  }

  /** By `conversationKey`. */
  get keys(): readonly string[] {
    return this.file.value
  }

  add(provider: string, sessionId: string): void {
    this.file.set([...this.file.value, conversationKey(provider, sessionId)].slice(-MOST_KEPT))
  }

  finish(): Promise<void> {
    return this.file.finish()
  }
}
