import { parseJson } from '../parse-json'
import { isPlainRecord } from '../plain-record'
import type { WorkbenchLayout } from './layout'
import { readWorkbenchLayout } from './read-layout'

/** One workspace's layout, as the service keeps it for every client. */
export interface SharedWorkbenchView {
  /** Null for the temporary tabs. */
  workspaceId: string | null
  /** Raised by the service with every save. */
  revision: number
  /** A `WorkbenchLayout` as JSON text. */
  layoutJson: string
}

export interface StoredLayout {
  workspaceId: string | null
  revision: number
  /** Missing when another client stored something that is no layout. */
  layout: WorkbenchLayout | undefined
}

/** Nothing when the record does not even tell whose layout it is. */
export function readSharedWorkbenchView(text: string): StoredLayout | undefined {
  const view = parseJson(text)
  if (!isPlainRecord(view)) return undefined
  const { workspaceId, revision, layoutJson } = view
  if (workspaceId !== null && typeof workspaceId !== 'string') return undefined
  if (!Number.isSafeInteger(revision) || Number(revision) < 1) return undefined
  const layout = typeof layoutJson === 'string' ? readWorkbenchLayout(layoutJson) : undefined
  return { workspaceId, revision: Number(revision), layout }
}
