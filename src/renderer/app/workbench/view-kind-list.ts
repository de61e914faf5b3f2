import { DOCUMENT_LEAVES } from '../../features/documents/document-leaves'
import { TERMINAL_LEAVES } from '../../features/terminals/pane/terminal-leaves'
import type { ViewKinds } from '../../model/views/view-kinds'
import { FOREIGN_LEAVES } from './foreign-leaves'

export const VIEW_KINDS: ViewKinds = {
  leaves: [TERMINAL_LEAVES, DOCUMENT_LEAVES],
  coverings: [],
  otherLeaves: FOREIGN_LEAVES,
}
