import { join } from 'node:path'
import { browserPartition } from '../../domain/browser/browser-profiles'
import { PROFILE_LEASE_MODES } from '../../domain/browser/profile-lease'
import type { browserChannels } from '../../domain/channels/browser-channels'
import type { Caller } from '../../shell/channel'
import { fetchAddress } from '../../shell/network/fetch-address'
import { type Partition, partition } from '../../shell/partitions'
import type { Asker, RequestHandlers } from '../hub/answer-requests'
import { requireId, requireObject } from '../hub/validators'
import { LOCAL_CONNECTION_KEY, type SharedConnections } from '../machines/shared-connections'
import type { SSHTunnels } from '../machines/ssh-tunnels'
import { registerBrowserPasskeys } from '../passkeys/browser-passkeys'
import type { BrowserCredentialStore } from '../passwords/browser-credential-store'
import { finishBeforeQuit } from '../quit/quit-confirmation'
import type { BrowserContinuation } from '../sign-ins/browser-continuation'
import { HeldProfileNotes } from '../sign-ins/held-profile-notes'
import {
  requireBounds,
  requireBrowserId,
  requireBrowserURL,
  requireReviewSelectors,
  requireStorageScope,
  requireWheel,
} from './browser-checks'
import { browserClientIdentity } from './browser-client-identity'
import type { BrowserView } from './browser-view'
import type { Browser } from './open-browser'
import { fetchSearchSuggestions } from './search-suggestions'
import { readBrowserSiteInfo } from './site-info'

const LONGEST_FIND_TEXT = 2000
/** A user who quits waits no longer for a machine. */
const LONGEST_HAND_OFF_MS = 4000
const UNAVAILABLE = 'Browser view is unavailable.'
const DATA_TARGETS = ['cache', 'site-data', 'all']

/** The answers to browser panes. A window reaches only its own pages. */
export function browserRequests(
  connections: SharedConnections,
  tunnels: SSHTunnels,
  dataFolder: string,
  vault: BrowserCredentialStore,
): RequestHandlers<typeof browserChannels> {
  registerBrowserPasskeys()
  let opened: Promise<Browser> | undefined
  /** Most windows never show a site. */
  const browser = () => {
    opened ??= import('./open-browser').then(({ openBrowser }) =>
      openBrowser(connections, tunnels, dataFolder, vault),
    )
    return opened
  }

  const owned = async (from: Caller, id: unknown): Promise<BrowserView> => {
    requireMainWindow(from)
    const browserId = requireBrowserId(id)
    const view = await (await browser()).views.find(from.window, browserId)
    if (!view) throw new Error(UNAVAILABLE)
    return view
  }
  /** For calls that a closing window may still make. */
  const optional = async (from: Caller, id: unknown): Promise<BrowserView | undefined> => {
    if (!from.window.state.open) return undefined
    requireMainWindow(from)
    const browserId = requireBrowserId(id)
    return (await opened)?.views.find(from.window, browserId)
  }
  const clientIdentity = browserClientIdentity(join(dataFolder, 'browser-client.json'))
  const heldProfiles = new HeldProfileNotes(dataFolder)
  let continued: Promise<BrowserContinuation> | undefined
  const continuation = () => {
    continued ??= Promise.all([browser(), import('../sign-ins/browser-continuation')]).then(
      ([{ views }, { BrowserContinuation }]) => {
        const closePages = (name: string) => views.destroyBrowserViewsInPartition(name)
        const made = new BrowserContinuation(heldProfiles, clientIdentity, closePages)
        finishBeforeQuit(() => (made.holding ? made.handOffAll(LONGEST_HAND_OFF_MS) : undefined))
        return made
      },
    )
    return continued
  }
  /** The one in use comes first. A continuing profile also has that from before it continued. */
  const partitionsOf = (storage: unknown): [Partition, ...Partition[]] => {
    const scope = requireStorageScope(storage)
    const own = partition(browserPartition(scope))
    const note = heldProfiles.of(scope)
    return note ? [partition(note.partition), own] : [own]
  }
  const continuationTarget = (from: Asker, storage: unknown) => {
    const scope = requireStorageScope(storage)
    const { client, identity, key } = connections.require(from)
    if (scope.serviceId !== identity.serviceId) throw new Error('Browser profile belongs to another machine.')
    return { client, scope: { ...scope, local: key === LOCAL_CONNECTION_KEY, continuationGeneration: null } }
  }
  const clientOf = (from: Asker, serviceId: unknown, refusal = 'Browser belongs to another service.') => {
    const { client, identity } = connections.require(from)
    if (serviceId !== identity.serviceId) throw new Error(refusal)
    return client
  }

  return {
    createBrowserView: async (from, id, initialURL, bounds, storage) => {
      requireMainWindow(from)
      const browserId = requireBrowserId(id)
      const box = requireBounds(bounds)
      const scope = requireStorageScope(storage)
      const url = initialURL === null ? null : requireBrowserURL(initialURL)
      const { views } = await browser()
      const { serviceId, machineNetwork, local } = scope
      const isRemote = !local || from.machineId !== LOCAL_CONNECTION_KEY
      const detour = machineNetwork ? 'everything' : isRemote ? 'loopback' : null
      const stored = { serviceId, partition: heldProfiles.partitionOf(scope), detour } as const
      return views.create(from.window, browserId, stored, box, url)
    },
    setBrowserViewBounds: async (from, id, bounds) => {
      const box = requireBounds(bounds)
      ;(await optional(from, id))?.place(box)
    },
    setBrowserViewVisible: async (from, id, visible) => (await optional(from, id))?.show(visible === true),
    focusBrowserView: async (from, id) => (await owned(from, id)).focus(),
    navigateBrowserView: async (from, id, url) => {
      const view = await owned(from, id)
      await view.navigate(requireBrowserURL(url))
    },
    goBackBrowserView: async (from, id) => (await owned(from, id)).go(-1),
    goForwardBrowserView: async (from, id) => (await owned(from, id)).go(1),
    reloadBrowserView: async (from, id, ignoreCache) => {
      if (ignoreCache !== undefined && typeof ignoreCache !== 'boolean') {
        throw new Error('Browser reload request is invalid.')
      }
      ;(await owned(from, id)).reload(ignoreCache === true)
    },
    findInBrowserView: async (from, id, text, forward, findNext) => {
      const isText = typeof text === 'string' && text.length <= LONGEST_FIND_TEXT
      if (!isText || typeof forward !== 'boolean' || typeof findNext !== 'boolean') {
        throw new Error('Browser find request is invalid.')
      }
      ;(await owned(from, id)).find(text, forward, findNext)
    },
    stopFindingInBrowserView: async (from, id) => (await owned(from, id)).find('', true, false),
    toggleBrowserDevTools: async (from, id) => (await owned(from, id)).page.toggleDevTools(),
    captureBrowserView: async (from, id, options) => {
      const view = await owned(from, id)
      const { captureReviewedPage } = await import('./reviewed-page')
      const picture = await captureReviewedPage(view)
      if (picture && (options as { keepVisible?: unknown } | undefined)?.keepVisible !== true)
        view.show(false)
      return picture
    },
    scrollBrowserView: async (from, id, wheel) => {
      const view = await owned(from, id)
      const turn = requireWheel(wheel, ['x', 'y', 'deltaX', 'deltaY'], 'Browser scroll input is invalid.')
      return (await import('./reviewed-page')).scrollReviewedPage(view, turn)
    },
    zoomBrowserView: async (from, id, wheel) => {
      const view = await owned(from, id)
      const turn = requireWheel(wheel, ['x', 'y', 'deltaY'], 'Browser zoom input is invalid.')
      return (await import('./reviewed-page')).zoomReviewedPage(view, turn)
    },
    resolveBrowserViewTargets: async (from, id, selectors) => {
      const view = await owned(from, id)
      const wanted = requireReviewSelectors(selectors)
      return (await import('./reviewed-page')).resolveReviewTargets(view, wanted)
    },
    inspectBrowserViewRegion: async (from, id, region) => {
      const view = await owned(from, id)
      const box = requireBounds(region)
      return (await import('./reviewed-page')).inspectReviewedRegion(view, box)
    },
    destroyBrowserView: async (from, id) => {
      if (!from.window.state.open) return
      requireMainWindow(from)
      const browserId = requireBrowserId(id)
      ;(await opened)?.views.destroy(from.window, browserId)
    },

    connectBrowserAgent: async (from, id, paneId, agentId) => {
      const { recordBrowserAgent } = await import('../browser-automation/agent-control')
      return recordBrowserAgent(
        connections.require(from).client,
        requireId(id, 'browserId'),
        requireId(paneId, 'paneId'),
        requireId(agentId, 'agentId'),
      )
    },
    setBrowserAgentControl: async (from, id, paneId) => {
      const { client } = connections.require(from)
      const browserId = requireBrowserId(id)
      // Both ways wait for the same things: a pane that goes at once must not take the page back before it is lent.
      const [{ connectAgentToPage }, { detachBrowserAutomation }] = await Promise.all([
        import('../browser-automation/agent-control'),
        import('../browser-automation/browser-automation'),
      ])
      const view = await optional(from, id)
      if (paneId === null || paneId === undefined || paneId === '') {
        await detachBrowserAutomation(browserId, { client, windowId: from.windowId })
        return
      }
      if (!view) throw new Error(UNAVAILABLE)
      await connectAgentToPage(connections, from, browserId, requireId(paneId, 'paneId'), view, dataFolder)
    },
    resumeBrowserAgentControl: async ({ windowId }, id) => {
      if (typeof id !== 'string') throw new Error('Invalid browser.')
      const { resumeBrowserAgentControl } = await import('../browser-automation/browser-automation')
      resumeBrowserAgentControl(id, windowId)
    },

    getBrowserDataSummary: async (from, storage) => {
      requireMainWindow(from)
      const [stored] = partitionsOf(storage)
      const [cacheBytes, cookies] = await Promise.all([stored.cacheBytes(), stored.cookies()])
      const { history } = await browser()
      return { cacheBytes, cookieCount: cookies.length, historyCount: history.list().length }
    },
    clearBrowserData: async (from, storage, target) => {
      requireMainWindow(from)
      if (!DATA_TARGETS.includes(target as string)) throw new Error('Browser data target is invalid.')
      for (const stored of partitionsOf(storage)) {
        if (target !== 'site-data') await stored.clear('cache')
        if (target !== 'cache') await stored.clear('site-data')
      }
    },
    listBrowserHistory: async from => {
      requireMainWindow(from)
      return (await browser()).history.list()
    },
    clearBrowserHistory: async from => {
      requireMainWindow(from)
      ;(await browser()).history.clear()
    },
    getBrowserSearchSuggestions: async (from, id, query) => {
      requireMainWindow(from)
      const view = id === null ? undefined : await owned(from, id)
      return fetchSearchSuggestions(query, (url, limitMs) =>
        view ? partition(view.page.partition).fetch(url, limitMs) : fetchAddress(url, limitMs),
      )
    },

    getBrowserSiteInfo: async (from, id) => {
      const view = await owned(from, id)
      const localOrigin = tunnels.localOriginOf(from.windowId, view.shownURL)
      return readBrowserSiteInfo(view, (await browser()).permissions, localOrigin)
    },
    setBrowserSitePermission: async (from, id, expectedURL, permission, allow) => {
      const view = await owned(from, id)
      if (typeof expectedURL !== 'string') throw new Error('Invalid page URL.')
      return (await browser()).permissions.setBrowserPermission(view, expectedURL, permission, allow)
    },
    openBrowserPermissionSettings: async (from, id) => {
      await owned(from, id)
      // Only macOS has any.
      throw new Error('Invalid system permission.')
    },

    focusBrowserSession: (from, serviceId, browserId) =>
      clientOf(from, serviceId).focusBrowserSession(requireId(browserId, 'browserId')),
    saveBrowserSession: (from, serviceId, record, expectedRevision) =>
      clientOf(from, serviceId).saveBrowserSession(requireObject(record), Number(expectedRevision)),
    getBrowserReview: (from, serviceId, browserId, reviewRevision) =>
      clientOf(from, serviceId).getBrowserReview(requireId(browserId, 'browserId'), Number(reviewRevision)),
    saveBrowserProfiles: (from, serviceId, profiles, expectedRevision) =>
      clientOf(from, serviceId, 'Browser profiles belong to another service.').saveBrowserProfiles(
        requireObject(profiles),
        Number(expectedRevision),
      ),
    getBrowserClient: clientIdentity,
    acquireBrowserProfile: async (from, storage, mode) => {
      const { client, scope } = continuationTarget(from, storage)
      const known = PROFILE_LEASE_MODES.find(other => other === mode)
      if (!known) throw new Error('Browser profile request is invalid.')
      return (await continuation()).acquire(client, scope, known)
    },
    handOffBrowserProfile: async (from, storage) => {
      const { scope } = continuationTarget(from, storage)
      await (await continuation()).handOff(scope)
    },
    relinquishBrowserProfile: async (from, storage) => {
      const { client, scope } = continuationTarget(from, storage)
      await (await continuation()).relinquish(client, scope)
    },
  }
}

function requireMainWindow({ window }: Caller): void {
  if (window.role !== 'main' || !window.state.open) {
    throw new Error('Browser views are only available to a Quillfen window.')
  }
}
