/*
 * Answers the requests that open, rename and reorder session tabs. A new tab enters the layout
 * only once its terminal has given a pane, so both are added in one change. Renaming and
 * reordering leave the tab's version alone, so versions that clients hold stay valid.
 */
import { placeBeside } from '../../domain/workspaces/place-beside'
import { cleanPath } from '../files/clean-path'
import { invalidArgument } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import type { Terminals } from '../terminals/terminals'
import type { Layout } from './layout'
import { newTab } from './new-tab'
import { shownTab } from './shown-records'

const LONGEST_NAME = 80

export function sessionTabRequests(layout: Layout, terminals: Terminals, home: string) {
  return {
    createSessionTab({ workspaceId, workingDirectory, rows, columns }) {
      // Refuses an unknown workspace before a terminal is started for it.
      layout.workspace(workspaceId)
      return terminals.start(cleanPath(workingDirectory), rows, columns, pane => {
        // Looked up again now that the pane is there: if the workspace has been closed by then,
        // this throws and no tab is added.
        const tab = newTab(layout.workspace(workspaceId).id, pane)
        layout.addTab(tab, pane)
        return { sessionTab: shownTab(layout, tab) }
      })
    },

    createTemporaryTab({ rows, columns }) {
      return terminals.start(home, rows, columns, pane => {
        const tab = newTab('', pane)
        layout.addTab(tab, pane)
        return { sessionTab: shownTab(layout, tab) }
      })
    },

    /** Without a name the tab is called after its terminal again. */
    renameSessionTab({ sessionTabId, name }) {
      // Spreading counts code points, so an emoji of two UTF-16 units counts as one.
      if ([...name].length > LONGEST_NAME) {
        throw invalidArgument(`The name of a tab must have at most ${LONGEST_NAME} characters.`)
      }
      const tab = { ...layout.tab(sessionTabId), customName: name }
      // The renamed tab is a copy, so the old one has to be found by its id and not by identity.
      layout.change({ tabs: layout.record.tabs.map(other => (other.id === tab.id ? tab : other)) })
      return { sessionTab: shownTab(layout, tab) }
    },

    reorderSessionTab({ sessionTabId, targetSessionTabId, before }) {
      const tab = layout.tab(sessionTabId)
      const target = layout.tab(targetSessionTabId)
      // Temporary tabs share the empty workspace id, so they can be reordered among themselves.
      if (tab.workspaceId !== target.workspaceId) {
        throw invalidArgument('A tab can only be moved among the tabs of its own workspace.')
      }
      layout.change({ tabs: placeBeside(layout.record.tabs, tab, target.id, before) })
    },
  } satisfies Partial<RequestHandlers>
}
