/*
 * Keeps one view for each workspace, and one for no workspace, in a state file. A client can
 * replace a view only if it names the revision that it started from. `save` does not wait
 * anywhere, so no other save can slip in between its check and `file.set`. `texts` gives the views
 * out as JSON for the snapshot.
 */
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import type { SharedWorkbenchView } from '../../domain/workbench/shared-view'
import { invalidArgument, staleRevision } from '../requests/failure'
import { requireStorable } from '../state/require-storable'
import { StateFile } from '../state/state-file'
import { numberValue, stringValue } from '../state/value-readers'
import type { Layout } from '../workspaces/layout'

const LARGEST_VIEW_BYTES = 1024 * 1024
/** They all travel in every snapshot. */
const ALL_VIEWS_BYTES = 8 * 1024 * 1024

/**
 * How each workspace's terminals, pages and documents are arranged. Clients write it, this keeps it. They compare
 * layouts as text, so the text is kept character for character.
 */
export class WorkbenchViews {
  private readonly file: StateFile<SharedWorkbenchView[]>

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
    // Called for its error alone, since an unknown workspace must not get a view.
    if (workspaceId !== null) this.layout.workspace(workspaceId)
    const stored = this.file.value.find(view => view.workspaceId === workspaceId)
    const revision = stored?.revision ?? 0
    // With revision 3 stored, only "3" passes and the view is saved as 4. Without a stored view,
    // only "0" passes.
    if (expectedRevision !== String(revision)) throw staleRevision()
    const saved = { workspaceId, revision: revision + 1, layoutJson }
    const views = [...this.file.value.filter(view => view !== stored), saved]
    // Both limits are checked before `set`, so a refused view leaves the old ones as they were.
    requireStorable('this layout', saved, LARGEST_VIEW_BYTES)
    requireStorable('the layouts of all workspaces', views, ALL_VIEWS_BYTES)
    this.file.set(views)
  }

  forget(workspaceId: string): void {
    this.file.set(this.file.value.filter(view => view.workspaceId !== workspaceId))
  }

  finish(): Promise<void> {
    return this.file.finish()
  }
}

function readRecord(recordJson: string): Omit<SharedWorkbenchView, 'revision'> {
  const record = parseJson(recordJson)
  if (!isPlainRecord(record) || typeof record.layoutJson !== 'string') {
    throw invalidArgument('The record of a workbench view needs a layoutJson.')
  }
  // A missing or empty workspaceId means the view that belongs to no workspace.
  return { workspaceId: stringValue(record.workspaceId) || null, layoutJson: record.layoutJson }
}

function readViews(stored: unknown): SharedWorkbenchView[] {
  if (!Array.isArray(stored)) throw new Error('The workbench views are no list.')
  // A list that is too large is an error, while single entries that are no records are just
  // dropped.
  requireStorable('the layouts of all workspaces', stored, ALL_VIEWS_BYTES)
  return stored.filter(isPlainRecord).map(view => ({
    workspaceId: stringValue(view.workspaceId) || null,
    revision: numberValue(view.revision),
    layoutJson: stringValue(view.layoutJson),
  }))
}
