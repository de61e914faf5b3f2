/*
 * Gathers the view kinds that the features define into one registry. The type of the leaf table
 * makes a stored kind without an entry a compile error, while the coverings are a plain list
 * without such a check.
 */
import type { WorkbenchItem } from '../../../domain/workbench/layout'
import { BROWSER_LEAVES } from '../../features/browser/browser-leaves'
import { DOCUMENT_LEAVES } from '../../features/documents/document-leaves'
import { DIFF_VIEWS } from '../../features/git/diff/diff-views'
import { GRAPH_VIEWS } from '../../features/git/graph/graph-views'
import { CHANGE_REVIEW_VIEWS } from '../../features/reviews/changes/change-review-views'
import { TERMINAL_LEAVES } from '../../features/terminals/pane/terminal-leaves'
import type { LeafKind, ViewKinds } from '../../model/views/view-kinds'

/** One for each form that a stored layout has. */
const LEAVES: Record<WorkbenchItem['kind'], LeafKind> = {
  terminal: TERMINAL_LEAVES,
  browser: BROWSER_LEAVES,
  document: DOCUMENT_LEAVES,
}

/**
 * The stored kind names are dropped here: what is passed on is the LeafKind objects, in the order
 * of the table.
 */
export const VIEW_KINDS: ViewKinds = {
  leaves: Object.values(LEAVES),
  coverings: [CHANGE_REVIEW_VIEWS, DIFF_VIEWS, GRAPH_VIEWS],
}
