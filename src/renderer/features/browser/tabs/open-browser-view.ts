import { browserProfile, readBrowserProfiles } from '../../../../domain/browser/browser-profiles'
import { newBrowserSession } from '../../../../domain/browser/browser-session'
import { type BrowserTabView, browserTabTitle } from '../../../../domain/browser/browser-tab'
import { browserAnchor } from '../../../../domain/browser/browser-view'
import { withoutLogin } from '../../../../domain/web-address'
import { scopeTabs } from '../../../../domain/workspaces/snapshot-lookups'
import { machineOwnAddress } from '../../../model/machines/machine-address'
import { frontLeafId, show } from '../../../model/selection/front-view'
import { showLeaf } from '../../../model/selection/workbench-groups'
import { connectedServiceId } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell } from '../../../model/state/shell-store'
import { browserTab, editBrowserSession, followBrowserPage, openBrowserTabs } from './browser-tabs'

export interface BrowserViewOptions {
  /** Of the page that the site has opened already. */
  id?: string
  /** Null for no workspace; the shown one when left out. */
  workspaceId?: string | null
  browserProfileId?: string | null
  /** The HTML file whose preview the address is. */
  previewedPath?: string
}

/** The profile that the user has turned to last, for each service. */
const lastProfiles = new Map<string, string | null>()

export function rememberBrowserProfile({ serviceId, browserProfileId }: BrowserTabView): void {
  lastProfiles.set(serviceId, browserProfileId)
}

/** Opens a tab in front: on the address, or on the user's homepage. Gives its id, or nothing without a machine. */
export function openBrowserView(address?: string, options: BrowserViewOptions = {}): string | undefined {
  const id = addBrowserTab(address, options)
  if (id !== undefined) bringBrowserTabInFront(id)
  return id
}

function addBrowserTab(address: string | undefined, options: BrowserViewOptions): string | undefined {
  const state = shell.getState()
  const serviceId = connectedServiceId(state)
  if (serviceId === null || !state.snapshot) return undefined
  const url = storableURL(address ?? state.preferences.browserHomepage)
  const { id = crypto.randomUUID(), workspaceId = state.selectedWorkspaceId, previewedPath } = options
  const wantedProfile =
    options.browserProfileId === undefined ? usualProfile(state, serviceId) : options.browserProfileId
  const profiles = readBrowserProfiles(state.snapshot.browserProfilesJson)
  const browserProfileId = browserProfile(profiles, wantedProfile).id || null
  const title = browserTabTitle(url)
  editBrowserSession(
    serviceId,
    newBrowserSession({ id, url, title, workspaceId, browserProfileId, previewedPath }),
  )
  return id
}

/** No login goes to a machine's own pages, and every computer could read it in the tab's record. */
function storableURL(url: string): string {
  return machineOwnAddress(url) ? withoutLogin(url) : url
}

export function bringBrowserTabInFront(id: string): void {
  const { snapshot, selectedWorkspaceId } = shell.getState()
  const tab = browserTab(id)
  if (!tab || !snapshot) return
  if (tab.workspaceId === selectedWorkspaceId) {
    showLeaf(id)
    return
  }
  const [first] = scopeTabs(snapshot, tab.workspaceId) ?? []
  const selection = {
    workspaceId: tab.workspaceId,
    sessionTabId: first?.id ?? null,
    paneId: first?.panes[0]?.id ?? null,
  }
  show(selection, { kind: 'leaf', leafId: id })
}

/** A site has opened another page, which the core has made under the new id. False when no machine is shown. */
export function openPopupView(
  { id: openerId, workspaceId, browserProfileId, previewedPath }: BrowserTabView,
  url: string,
  id: string,
  inBackground: boolean,
): boolean {
  const isOpen = addBrowserTab(url, { id, workspaceId, browserProfileId, previewedPath }) !== undefined
  // It shows nothing of the address yet, and is not named by it.
  followBrowserPage(id, 'about:blank')
  const isUserThere = frontLeafId(shell.getState()) === openerId && isKeyboardInSite(openerId)
  if (isOpen && !inBackground && isUserThere) bringBrowserTabInFront(id)
  // Until this is known, the popup and its opener may stand still over what they ask.
  else if (isOpen) quilfen.setBrowserViewVisible(id, false).catch(() => {})
  return isOpen
}

export function isKeyboardInSite(id: string): boolean {
  return isInSite(quilfen.getUsersSite(), id)
}

/** A site stands beside the body of the page, and is anchored to its pane. */
export function isInSite(place: Element | undefined, id: string): boolean {
  return place?.closest<HTMLElement>('.shell-site')?.style.positionAnchor === browserAnchor(id)
}

function usualProfile(state: ShellState, serviceId: string): string | null {
  const last = lastProfiles.get(serviceId)
  if (last !== undefined) return last
  const tabs = openBrowserTabs(state)
  const active = tabs.find(({ id }) => id === state.snapshot?.activeBrowserId)
  const newest = tabs.toSorted((a, b) => b.revision - a.revision)[0]
  return (active ?? newest)?.browserProfileId ?? null
}
