import { useEffect, useMemo, useRef } from 'react'
import { useStore } from 'zustand'
import { type BrowserStorageScope, browserProfile } from '../../../../domain/browser/browser-profiles'
import type { BrowserTabView } from '../../../../domain/browser/browser-tab'
import { browserAnchor } from '../../../../domain/browser/browser-view'
import { frontLeafId } from '../../../model/selection/front-view'
import { isRemoteMachine } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import type { SurfaceProps } from '../../../model/views/view-kinds'
import { useBrowserProfileAccess } from '../profile-access/profile-access'
import { BrowserProfileAccessCard } from '../profile-access/profile-access-card'
import { useBrowserProfiles } from '../profiles'
import { useBrowserTab } from '../tabs/browser-tabs'
import { browserPage } from './browser-page'
import { BrowserToolbar } from './browser-toolbar'
import { FindBar } from './find-bar'
import { LoadErrorPage } from './load-error-page'
import { followPaneKeys } from './pane-keys'
import { PaneMessage } from './pane-message'
import './browser-pane.css'

/** One browser tab of the workbench. The site itself lies over the viewport, in a layer of the window's own. */
export function BrowserPane({ leafId, isVisible, isAlone }: SurfaceProps) {
  const tab = useBrowserTab(leafId)
  return tab && <OpenTab tab={tab} isVisible={isVisible} isAlone={isAlone} />
}

interface OpenTabProps extends Pick<SurfaceProps, 'isVisible' | 'isAlone'> {
  tab: BrowserTabView
}

function OpenTab({ tab, isVisible, isAlone }: OpenTabProps) {
  const { id, url, remoteURL, routeReady } = tab
  const page = browserPage(id)
  const isFinding = useStore(page.status, status => status.isFinding)
  const loadError = useStore(page.status, status => status.loadError)
  const access = useBrowserProfileAccess(tab)
  const canOpen = routeReady && (access === undefined || access.status === 'ready')
  const storage = useStorageScope(tab, access?.status === 'ready' ? access.generation : null)
  const takesKeys = useShell(state => isVisible && frontLeafId(state) === id)
  const viewport = useRef<HTMLDivElement>(null)

  useEffect(() => (canOpen ? page.standIn(viewport.current!, storage) : undefined), [page, storage, canOpen])

  useEffect(() => {
    page.show(isVisible && canOpen)
    return () => page.show(false)
  }, [page, isVisible, canOpen])

  useEffect(() => (takesKeys ? followPaneKeys(id, page) : undefined), [takesKeys, id, page])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the page reads them from its tab
  useEffect(() => page.followTab(), [page, url, remoteURL, routeReady])

  return (
    <section className="browser-surface">
      <BrowserToolbar tab={tab} page={page} isAlone={isAlone} />
      {isFinding && <FindBar page={page} />}
      <div className="browser-viewport-stage">
        <div ref={viewport} className="browser-viewport" style={{ anchorName: browserAnchor(id) }}>
          {access && access.status !== 'ready' && <BrowserProfileAccessCard tab={tab} access={access} />}
          {loadError && (
            <LoadErrorPage key={`${loadError.code} ${loadError.url}`} page={page} error={loadError} />
          )}
        </div>
        <PaneMessage page={page} />
      </div>
    </section>
  )
}

/** What the page stores, and whose network it uses. */
function useStorageScope(
  { serviceId, browserProfileId }: BrowserTabView,
  continuationGeneration: string | null,
): BrowserStorageScope {
  const isRemote = useShell(isRemoteMachine)
  const { id, policy } = browserProfile(useBrowserProfiles(), browserProfileId)
  const profileId = id || null
  const machineNetwork = isRemote && policy.machineNetwork
  return useMemo(
    () => ({
      serviceId,
      browserProfileId: profileId,
      local: !isRemote,
      machineNetwork,
      continuationGeneration,
    }),
    [serviceId, profileId, isRemote, machineNetwork, continuationGeneration],
  )
}
