import { randomUUID } from 'node:crypto'
import type { Pane } from '../terminals/pane'
import type { TabLayout } from './layout-record'

/** A tab that shows this one pane. Temporary tabs belong to no workspace. */
export function newTab(workspaceId: string, pane: Pane): TabLayout {
  return {
    id: randomUUID(),
    workspaceId,
    customName: '',
    folder: pane.folder,
    version: 1,
    root: newLeaf(pane),
  }
}

export function newLeaf(pane: Pane): TabLayout['root'] {
  return { id: randomUUID(), paneId: pane.id }
}
