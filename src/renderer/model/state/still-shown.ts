import { t } from '../../../locales/i18n'
import type { ShellState } from './shell-state'
import { shell } from './shell-store'

/**
 * Notes what the window shows now. After a wait, the returned question tells whether it still does: an answer for
 * another machine, workspace, tab or view is dropped.
 *
 *     const isStillShown = stillShown('workspace')
 *     const listing = await quilfen.listDirectory(path)
 *     if (!isStillShown()) return
 */
export function stillShown(place: keyof typeof FIELDS): () => boolean {
  const fields = FIELDS[place]
  const before = shell.getState()
  return () => {
    const now = shell.getState()
    return fields.every(field => now[field] === before[field])
  }
}

/** For work that changes something on the machine after a wait: the returned function throws once another is shown. */
export function refusalWhenLeft(): () => void {
  const isStillShown = stillShown('machine')
  return () => {
    if (!isStillShown()) throw new Error(t('main.machines.left'))
  }
}

const FIELDS = {
  machine: ['activeConnectionId'],
  workspace: ['activeConnectionId', 'selectedWorkspaceId'],
  tab: ['activeConnectionId', 'selectedSessionTabId'],
  view: ['activeConnectionId', 'selectedWorkspaceId', 'selectedSessionTabId', 'frontView'],
} as const satisfies Record<string, (keyof ShellState)[]>
