/*
 * Puts one browser tab into the workbench: a toolbar, an optional find bar and the viewport over
 * which the site is laid. Page and review are looked up by tab id and keep their state in stores
 * outside React. The pane reads those stores to draw itself, and its effects tell them what React
 * knows: the viewport element, the storage to use, whether the site may show, and the review
 * recorded in the tab. The review layer, access card and load error are drawn inside the viewport.
 */
import { lazy, type RefObject, Suspense, useEffect, useMemo, useRef } from 'react'
import { useStore } from 'zustand'
import { type BrowserStorageScope, browserProfile } from '../../../../domain/browser/browser-profiles'
import { type BrowserTabView, connectedAgentPane } from '../../../../domain/browser/browser-tab'
import { browserAnchor } from '../../../../domain/browser/browser-view'
import { useFocusListener } from '../../../kit/keys/use-focus-listener'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { frontLeafId } from '../../../model/selection/front-view'
import { connectedServiceId, isRemoteMachine } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import type { SurfaceProps } from '../../../model/views/view-kinds'
import { AgentLostNotice } from '../agent/agent-lost-notice'
import { useBrowserProfileAccess } from '../profile-access/profile-access'
import { BrowserProfileAccessCard } from '../profile-access/profile-access-card'
import { useBrowserProfiles } from '../profiles'
import { type BrowserReview, browserReview, isFieldOpen } from '../review/browser-review'
import { useBrowserTab } from '../tabs/browser-tabs'
import { BrowserToolbar } from './browser-toolbar'
import { FindBar } from './find-bar'
import { LoadErrorPage } from './load-error-page'
import { followPaneKeys } from './pane-keys'
import { PaneMessage } from './pane-message'
import { type TabPage, tabPage } from './tab-page'
import './browser-pane.css'

/**
 * Loaded when a review is first drawn, so panes without one do not wait for its code.
 */
const ReviewLayer = lazy(async () => ({ default: (await import('../review/review-layer')).ReviewLayer }))

/** One browser tab of the workbench. The site itself lies over the viewport, in a layer of the window's own. */
export function BrowserPane({ leafId, isVisible, isAlone }: SurfaceProps) {
  // Without a record for this leaf nothing is drawn. The split also lets OpenTab call its hooks
  // with a tab that surely exists.
  const tab = useBrowserTab(leafId)
  return tab && <OpenTab tab={tab} isVisible={isVisible} isAlone={isAlone} />
}

interface OpenTabProps extends Pick<SurfaceProps, 'isVisible' | 'isAlone'> {
  tab: BrowserTabView
}

function OpenTab({ tab, isVisible, isAlone }: OpenTabProps) {
  const { t } = useTranslator()
  const { id } = tab
  const page = tabPage(id)
  const isFinding = useStore(page.status, status => status.isFinding)
  const loadError = useStore(page.status, status => status.loadError)
  const shownURL = useStore(page.status, status => status.url)
  const access = useBrowserProfileAccess(tab)
  // No access object means that nothing has to be granted first; otherwise the site waits for the
  // status 'ready'.
  const canOpen = access === undefined || access.status === 'ready'
  const storage = useStorageScope(tab, access?.status === 'ready' ? access.generation : null)
  const isConnected = useShell(state => connectedServiceId(state) === tab.serviceId)
  // What covers the workbench while its machine is away has to take the keyboard from the site, too.
  const isShown = isVisible && canOpen && isConnected
  // Depends on isVisible rather than isShown, so the pane still follows its keys while an access
  // card or a lost connection hides the site.
  const takesKeys = useShell(state => isVisible && frontLeafId(state) === id)
  const viewport = useRef<HTMLDivElement>(null)
  const review = browserReview(id, page)
  const isUnderReview = useStore(review.status, ({ document }) => document.mode === 'review')

  // Decides whether the viewport is a tab stop. With -1 it can still take focus from a script or a
  // click, but Tab passes it by.
  const hasSite = canOpen && !loadError && !isUnderReview

  // The site is not a child of the viewport element, so focus that lands there has to be passed on
  // to the page.
  useFocusListener(viewport, () => page.passKeyboardOn())

  // Runs again whenever the storage object changes identity, which is why useStorageScope memoizes
  // it. What standIn returns is handed to React as the cleanup.
  useEffect(() => (canOpen ? page.standIn(viewport.current!, storage) : undefined), [page, storage, canOpen])

  // The cleanup hides the site when the pane unmounts, since the site lies in a layer that React
  // does not remove.
  useEffect(() => {
    page.show(isShown)
    return () => page.show(false)
  }, [page, isShown])

  useEffect(() => (takesKeys ? followPaneKeys(id, page) : undefined), [takesKeys, id, page])

  useReview(tab, page, review, viewport, isVisible)

  // LoadErrorPage is keyed by error code and address, so another failure mounts it afresh and
  // drops state from the last one, such as a prompt already marked as sent.
  return (
    <section className="browser-surface">
      <BrowserToolbar tab={tab} page={page} review={review} isAlone={isAlone} />
      {isFinding && <FindBar page={page} />}
      <div className={classNames('browser-viewport-stage', { 'is-under-review': isUnderReview })}>
        <section
          ref={viewport}
          aria-label={t('app.labels.browser')}
          className="browser-viewport"
          style={{ anchorName: browserAnchor(id) }}
          tabIndex={hasSite ? 0 : -1}
          data-takes-keyboard
        >
          {isUnderReview && (
            <Suspense>
              <ReviewLayer id={id} review={review} page={page} />
            </Suspense>
          )}
          {access && access.status !== 'ready' && <BrowserProfileAccessCard tab={tab} access={access} />}
          {loadError && (
            <LoadErrorPage
              key={`${loadError.code} ${shownURL}`}
              page={page}
              url={shownURL}
              error={loadError}
              agentPaneId={connectedAgentPane(tab)}
            />
          )}
        </section>
        <AgentLostNotice tab={tab} isUnderReview={isUnderReview} />
        <PaneMessage page={page} />
      </div>
    </section>
  )
}

/** Keeps the review as the tab's record has it, and the page hidden below its picture. */
function useReview(
  tab: BrowserTabView,
  page: TabPage,
  review: BrowserReview,
  viewport: RefObject<HTMLDivElement | null>,
  isVisible: boolean,
): void {
  const hasAgent = connectedAgentPane(tab) !== null
  const isLoading = useStore(page.status, status => status.isLoading)
  const isUnderReview = useStore(review.status, ({ document }) => document.mode === 'review')
  // What is typed on would go to the site below the picture.
  const isWriting = useStore(review.status, isFieldOpen) && isVisible
  // Effects run in the order written, so on mount the review has its viewport element before it
  // receives the recorded state.
  useEffect(() => review.standIn(viewport.current!), [review, viewport])
  // The record is compared as a string, so a new tab object with the same JSON is not received
  // again.
  useEffect(() => review.receive(tab.reviewStateJson), [review, tab.reviewStateJson])
  // biome-ignore lint/correctness/useExhaustiveDependencies: another window may begin a review once more
  useEffect(() => {
    // A review without an agent is suspended, but not while a field is open in a visible pane.
    // Once that field closes or the pane is hidden, isWriting turns false and the effect runs
    // again.
    if (!hasAgent && !isWriting) review.suspend()
  }, [review, hasAgent, isWriting, isUnderReview])
  useEffect(() => review.followLoading(isLoading), [review, isLoading])
  useEffect(() => page.setUnderReview(isUnderReview), [page, isUnderReview])
}

/** What the page stores, and whose network it uses. */
function useStorageScope(
  { serviceId, browserProfileId }: BrowserTabView,
  continuationGeneration: string | null,
): BrowserStorageScope {
  const isRemote = useShell(isRemoteMachine)
  const { id, policy } = browserProfile(useBrowserProfiles(), browserProfileId)
  // An empty id becomes null, so the scope has one way to say that there is no profile id.
  const profileId = id || null
  // On a local machine this is false whatever the policy says.
  const machineNetwork = isRemote && policy.machineNetwork
  // Keeps the same object while its five values are unchanged; a new one on each render would make
  // the pane's standIn effect run every time.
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
