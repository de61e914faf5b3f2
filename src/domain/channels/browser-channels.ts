import type { BrowserProfiles, BrowserStorageScope } from '../browser/browser-profiles'
import type { InspectedRegion } from '../browser/browser-review'
import type { ResolvedTarget, ReviewWheel } from '../browser/browser-review-geometry'
import type { BrowserSessionRecord } from '../browser/browser-session'
import type {
  BrowserBounds,
  BrowserDataSummary,
  BrowserHistoryEntry,
  BrowserViewEvent,
  BrowserViewSnapshot,
} from '../browser/browser-view'
import type { BrowserClientIdentity, BrowserProfileAccess, ProfileLeaseMode } from '../browser/profile-lease'
import type { BrowserPermission, BrowserSiteInfo } from '../browser/site-info'
import type { ServiceSnapshot } from '../workspaces/snapshot'
import { pushed, request } from './channel'

export const browserChannels = {
  /**
   * Makes a hidden page at the address of its tab, or finds the one that has this id. Without an address it only finds:
   * a popup that has ended does not come back.
   */
  createBrowserView:
    request<
      (
        id: string,
        initialURL: string | null,
        bounds: BrowserBounds,
        storage: BrowserStorageScope,
      ) => BrowserViewSnapshot
    >('browser:create'),
  /** Tells the core alone: the page follows the pane by its anchor. A new page begins to load when this is quiet. */
  setBrowserViewBounds: request<(id: string, bounds: BrowserBounds) => void>('browser:set-bounds'),
  setBrowserViewVisible: request<(id: string, visible: boolean) => void>('browser:set-visible'),
  focusBrowserView: request<(id: string) => void>('browser:focus'),
  /** Settles when the load has finished or failed. */
  navigateBrowserView: request<(id: string, url: string) => void>('browser:navigate'),
  goBackBrowserView: request<(id: string) => void>('browser:back'),
  goForwardBrowserView: request<(id: string) => void>('browser:forward'),
  reloadBrowserView: request<(id: string, ignoreCache?: boolean) => void>('browser:reload'),
  findInBrowserView:
    request<(id: string, text: string, forward: boolean, findNext: boolean) => void>('browser:find'),
  stopFindingInBrowserView: request<(id: string) => void>('browser:stop-finding'),
  /** Tells whether the tools are open now. */
  toggleBrowserDevTools: request<(id: string) => boolean>('browser:toggle-devtools'),
  /** A picture of the page as a data address, empty when the page has gone. Without `keepVisible` the page is hidden. */
  captureBrowserView: request<(id: string, options?: { keepVisible: boolean }) => string>('browser:capture'),
  /** Turns the wheel over a page that is under review, and answers a new picture of it. All places are in its pane. */
  scrollBrowserView: request<(id: string, wheel: ReviewWheel) => string>('browser:scroll'),
  /** Magnifies it around a place, without laying it out anew. */
  zoomBrowserView: request<(id: string, wheel: Omit<ReviewWheel, 'deltaX'>) => string>('browser:zoom'),
  /** Where the components of these selectors are now. Those that have gone are left out. */
  resolveBrowserViewTargets:
    request<(id: string, selectors: readonly string[]) => ResolvedTarget[]>('browser:resolve-targets'),
  /** The components that a rectangle means. */
  inspectBrowserViewRegion:
    request<(id: string, region: BrowserBounds) => InspectedRegion | null>('browser:inspect-region'),
  destroyBrowserView: request<(id: string) => void>('browser:destroy'),

  /** Names the agent that works with a tab in the tab's record. Answers nothing when it stands there already. */
  connectBrowserAgent:
    request<(id: string, paneId: string, agentId: string) => ServiceSnapshot | undefined>(
      'browser:connect-agent',
    ),
  /** Lets the agent in a terminal pane see and use a page of this window. Null takes it away again. */
  setBrowserAgentControl: request<(id: string, paneId: string | null) => void>('browser:agent-control'),
  /** Gives the page back to its agent after the user took it over. */
  resumeBrowserAgentControl: request<(id: string) => void>('browser:resume-agent-control'),

  getBrowserDataSummary:
    request<(storage: BrowserStorageScope) => BrowserDataSummary>('browser:data-summary'),
  clearBrowserData:
    request<(storage: BrowserStorageScope, target: 'cache' | 'site-data' | 'all') => void>(
      'browser:clear-data',
    ),
  /** Newest first. */
  listBrowserHistory: request<() => BrowserHistoryEntry[]>('browser:history'),
  clearBrowserHistory: request<() => void>('browser:clear-history'),
  /** Without a page's id the application asks for itself. */
  getBrowserSearchSuggestions: request<(id: string | null, query: string) => string[]>(
    'browser:search-suggestions',
  ),

  getBrowserSiteInfo: request<(id: string) => BrowserSiteInfo>('browser:site-info'),
  /** False when it could not be granted. Rejects when the page is not at the expected address any more. */
  setBrowserSitePermission:
    request<(id: string, expectedURL: string, permission: BrowserPermission, allow: boolean) => boolean>(
      'browser:set-permission',
    ),
  /** Opens the system's own settings for what it lets the application do. */
  openBrowserPermissionSettings: request<(id: string, permission: BrowserPermission) => void>(
    'browser:permission-settings',
  ),

  focusBrowserSession: request<(serviceId: string, browserId: string) => void>('browser-session:focus'),
  /** Rejects when the record has been changed elsewhere since the expected revision. */
  saveBrowserSession:
    request<(serviceId: string, record: BrowserSessionRecord, expectedRevision: number) => ServiceSnapshot>(
      'browser-session:save',
    ),
  getBrowserReview:
    request<(serviceId: string, browserId: string, reviewRevision: number) => string>(
      'browser-session:review',
    ),
  /** The whole list. Rejects when it has been changed elsewhere since the expected revision. */
  saveBrowserProfiles:
    request<(serviceId: string, profiles: BrowserProfiles, expectedRevision: number) => ServiceSnapshot>(
      'browser-profiles:save',
    ),
  /** This computer, as machines know it when it uses a profile that continues between computers. */
  getBrowserClient: request<() => BrowserClientIdentity>('browser-profile:client'),
  acquireBrowserProfile:
    request<(storage: BrowserStorageScope, mode: ProfileLeaseMode) => BrowserProfileAccess>(
      'browser-profile:acquire',
    ),
  /** Saves the sign-ins to the machine, and lets other computers have the profile. */
  handOffBrowserProfile: request<(storage: BrowserStorageScope) => void>('browser-profile:hand-off'),
  /** Forgets the sign-ins here, because another computer has the profile. */
  relinquishBrowserProfile: request<(storage: BrowserStorageScope) => void>('browser-profile:relinquish'),
}

export const browserPushes = {
  onBrowserViewEvent: pushed<BrowserViewEvent>('browser:event'),
}
