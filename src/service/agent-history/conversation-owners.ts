import { isPlainRecord } from '../../domain/plain-record'
import { StateFile } from '../state/state-file'
import { stringValue } from '../state/value-readers'
import type { Layout } from '../workspaces/layout'

/** Whose each conversation is, by `conversationKey`: a workspace's, or with an empty id the temporary tabs'. */
export class ConversationOwners {
  private readonly file: StateFile<Record<string, string>>

  constructor(
    path: string,
    private readonly layout: Layout,
  ) {
    this.file = new StateFile(path, {}, readOwners)
  }

  /** A workspace that was closed owns nothing. */
  of(key: string): string | undefined {
    const owner = this.file.value[key]
    return owner === '' || this.layout.record.workspaces.some(({ id }) => id === owner) ? owner : undefined
  }

  ownedBy(workspaceId: string): string[] {
    return Object.keys(this.file.value).filter(key => this.file.value[key] === workspaceId)
  }

  give(key: string, workspaceId: string): void {
    this.file.value[key] = workspaceId
    this.file.changed()
  }

  release(key: string): void {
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
