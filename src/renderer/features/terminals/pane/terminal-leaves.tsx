/*
 * Describes terminals to the workbench as one kind of leaf, with the surface, icon, title and
 * closing actions it needs. A leaf's id is the pane's id here, which is what links these functions
 * to the shell state and the frame cache.
 */
import { findTabWithPane } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { AppKindIcon } from '../../../kit/agents/app-kind-icon'
import { tabsInScope } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import type { LeafKind } from '../../../model/views/view-kinds'
import { closePaneWithConfirm, closeTabsOfPanes } from '../../workspaces/close-terminals'
import { terminalFrameCache, terminalFrameKey } from '../frames/terminal-frame-cache'
import { TerminalPane } from './terminal-pane'

export const TERMINAL_LEAVES: LeafKind = {
  kind: 'terminal',
  // The generic leaf id becomes the pane id at this point.
  Surface: ({ leafId, isAlone }) => <TerminalPane paneId={leafId} isAlone={isAlone} />,
  Icon: TerminalIcon,
  // Undefined as long as no frame is cached for the pane.
  seenProgram: (state, paneId) => terminalFrameCache.get(terminalFrameKey(state, paneId))?.terminalId,
  title: (state, paneId) => findTabWithPane(tabsInScope(state), [paneId])?.name ?? t('app.labels.terminal'),
  close: closePaneWithConfirm,
  closeWithGroup: closeTabsOfPanes,
}

function TerminalIcon({ leafId }: { leafId: string }) {
  // Outside the tabs in scope there is no kind to read, and the icon is that of a shell.
  const appKind = useShell(state => findTabWithPane(tabsInScope(state), [leafId])?.appKind)
  return <AppKindIcon appKind={appKind ?? 'shell'} />
}
