import { isPlainRecord } from '../../domain/plain-record'
import type { Agents } from '../agents/agents'
import { StateFile } from '../state/state-file'
import { stringValue } from '../state/value-readers'
import type { Layout } from '../workspaces/layout'
import { conversationKey } from './conversation'

/** The user has taken it out of its workspace, which would get it again for its folder. */
const NOBODY = '-'

/**
 * Whose each conversation is, by `conversationKey`: a workspace's, or with an empty id the temporary tabs'. At first it
 * belongs to where it is seen. What belongs to no open workspace is listed in the one that has its folder.
 */
export class ConversationOwners {
  private readonly file: StateFile<Record<string, string>>

  constructor(
    path: string,
    private readonly layout: Layout,
    agents: Agents,
  ) {
    this.file = new StateFile(path, {}, readOwners)
    agents.onIdentified((pane, kind, sessionId) => {
      const key = conversationKey(kind, sessionId)
      const tab = layout.record.tabs.find(tab => layout.panesOf(tab).includes(pane))
      if (tab && this.of(key) === undefined) this.give(key, tab.workspaceId)
    })
  }

  /** A workspace that was closed owns nothing. */
  of(key: string): string | undefined {
    const owner = this.file.value[key]
    return owner === '' || this.layout.record.workspaces.some(({ id }) => id === owner) ? owner : undefined
  }

  ownedBy(workspaceId: string): string[] {
    return Object.keys(this.file.value).filter(key => this.file.value[key] === workspaceId)
  }

  /** The conversations that no workspace gets for their folder. */
  assigned(): string[] {
    return Object.keys(this.file.value).filter(
      key => this.file.value[key] === NOBODY || this.of(key) !== undefined,
    )
  }

  give(key: string, workspaceId: string): void {
    this.file.value[key] = workspaceId
    this.file.changed()
  }

  release(key: string): void {
    this.give(key, NOBODY)
  }

  forget(key: string): void {
    delete this.file.value[key]
    this.file.changed()
  }

  finish(): Promise<void> {
    return this.file.finish()
  }
}

function readOwners(stored: unknown): Record<string, string> {
  if (!isPlainRecord(stored)) throw new Error('The owners of conversations are no record.')
  return Object.fromEntries(Object.entries(stored).map(([key, owner]) => [key, stringValue(owner)]))
}
