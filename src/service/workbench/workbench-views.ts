import { isObject, numberValue, stringValue } from '../../infrastructure/wire/value-readers'
import { invalidArgument, staleRevision } from '../requests/failure'
import { StateFile } from '../state/state-file'
import type { Layout } from '../workspaces/layout'

/** Clients compare layouts as text, so the text is kept character for character. */
interface WorkbenchView {
  /** Null for the temporary tabs. */
  workspaceId: string | null
  revision: number
  layoutJson: string
}

/** How each workspace's terminals, pages and documents are arranged. Clients write it, this keeps it. */
export class WorkbenchViews {
  private readonly file: StateFile<WorkbenchView[]>

  constructor(
    path: string,
    private readonly layout: Layout,
  ) {
    this.file = new StateFile(path, [], readViews)
  }

  texts(): string[] {
    return this.file.value.map(view => JSON.stringify(view))
  }

  /** Revision 0 means that there is none yet. */
  save(recordJson: string, expectedRevision: string): void {
    const { workspaceId, layoutJson } = readRecord(recordJson)
    if (workspaceId !== null) this.layout.workspace(workspaceId)
    const stored = this.file.value.find(view => view.workspaceId === workspaceId)
    const revision = stored?.revision ?? 0
    if (expectedRevision !== String(revision)) throw staleRevision()
    const saved = { workspaceId, revision: revision + 1, layoutJson }
    this.file.set([...this.file.value.filter(view => view !== stored), saved])
  }

  forget(workspaceId: string): void {
    this.file.set(this.file.value.filter(view => view.workspaceId !== workspaceId))
  }

  finish(): Promise<void> {
    return this.file.finish()
  }
}

function readRecord(recordJson: string): Omit<WorkbenchView, 'revision'> {
  const record = parseJson(recordJson)
  if (!isObject(record) || typeof record.layoutJson !== 'string') {
    throw invalidArgument('The record of a workbench view needs a layoutJson.')
  }
  return { workspaceId: stringValue(record.workspaceId) || null, layoutJson: record.layoutJson }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function readViews(stored: unknown): WorkbenchView[] {
  if (!Array.isArray(stored)) throw new Error('The workbench views are no list.')
  return stored.filter(isObject).map(view => ({
    workspaceId: stringValue(view.workspaceId) || null,
    revision: numberValue(view.revision),
    layoutJson: stringValue(view.layoutJson),
  }))
}
