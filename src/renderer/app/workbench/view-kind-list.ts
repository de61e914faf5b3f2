import { BROWSER_LEAVES } from '../../features/browser/browser-leaves'
import { DOCUMENT_LEAVES } from '../../features/documents/document-leaves'
import { DIFF_VIEWS } from '../../features/git/diff/diff-views'
import { GRAPH_VIEWS } from '../../features/git/graph/graph-views'
import { CHANGE_REVIEW_VIEWS } from '../../features/reviews/changes/change-review-views'
import { TERMINAL_LEAVES } from '../../features/terminals/pane/terminal-leaves'
import type { ViewKinds } from '../../model/views/view-kinds'

export const VIEW_KINDS: ViewKinds = {
  leaves: [TERMINAL_LEAVES, BROWSER_LEAVES, DOCUMENT_LEAVES],
  coverings: [CHANGE_REVIEW_VIEWS, DIFF_VIEWS, GRAPH_VIEWS],
}
