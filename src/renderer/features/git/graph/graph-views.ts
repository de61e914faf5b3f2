/*
 * Registers the commit graph as a covering view with at most one tab in each view scope. Opening
 * adds the current scope to a store and brings the view to the front, closing removes the scope,
 * and the tabs are derived from that store.
 */
import { GitMerge } from 'lucide-react'
import { lazy } from 'react'
import { t } from '../../../../locales/i18n'
import { showCoveringView } from '../../../model/selection/front-view'
import { featureStore } from '../../../model/state/feature-store'
import { viewScope } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import type { CoveringKind } from '../../../model/views/view-kinds'

const GRAPH_KEY = 'git-graph'

/** The view scopes in which the graph has a tab. */
const graphs = featureStore<{ scopes: readonly string[] }>(() => ({ scopes: [] }))

export const GRAPH_VIEWS: CoveringKind = {
  kind: GRAPH_KEY,
  store: graphs,
  tabs: state => (graphs.getState().scopes.includes(viewScope(state)) ? [GRAPH_KEY] : []),
  View: lazy(async () => ({ default: (await import('./git-graph-view')).GitGraphView })),
  Icon: GitMerge,
  // A function, so that the text is looked up when it is needed and not when the module loads.
  title: () => t('app.toolbar.gitGraph'),
  closeLabel: () => t('app.toolbar.closeGitGraph'),
  close: () => graphs.setState({ scopes: otherScopes() }),
}

export function openGitGraph(): void {
  // The current scope is taken out before it is added, so opening twice leaves one entry.
  graphs.setState({ scopes: [...otherScopes(), viewScope(shell.getState())] })
  showCoveringView(GRAPH_KEY)
}

function otherScopes(): string[] {
  return graphs.getState().scopes.filter(scope => scope !== viewScope(shell.getState()))
}
