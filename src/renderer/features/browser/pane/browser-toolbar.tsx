/*
 * Draws the bar above a page, with its navigation, address, chips and menus, and lets the empty
 * parts of the bar serve as a drag handle for the view. The buttons call the page, the review or
 * the workbench directly, and the results come back through the page's status store and the tab's
 * record. Which chips appear depends on the connected agent, the attached files and the network in
 * use.
 */
import { ArrowLeft, ArrowRight, PanelTop, RotateCw, X } from 'lucide-react'
import type { PointerEvent } from 'react'
import { useStore } from 'zustand'
import { browserProfile } from '../../../../domain/browser/browser-profiles'
import { type BrowserTabView, connectedAgentPane } from '../../../../domain/browser/browser-tab'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { BarMenuButton } from '../../../kit/popups/bar-menu-button'
import { isRemoteMachine } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { useMachineName } from '../../../model/state/use-machine-name'
import { closeLeaf } from '../../../model/views/close-views'
import { detachViewToGroup } from '../../../model/workbench/group-moves'
import { dragView } from '../../../model/workbench/view-drag'
import { AddressBar } from '../address/address-bar'
import { AgentChip } from '../agent/agent-chip'
import { AttachedFilesChip } from '../agent/attached-files-chip'
import { CommentButton } from '../agent/comment-button'
import { useBrowserProfiles } from '../profiles'
import type { BrowserReview } from '../review/browser-review'
import { MoreMenuRows } from './more-menu-rows'
import { ProfileButton } from './profile-button'
import type { TabPage } from './tab-page'

interface BrowserToolbarProps {
  tab: BrowserTabView
  page: TabPage
  review: BrowserReview
  /**
   * Hides the button that moves the view to a group of its own.
   */
  isAlone: boolean
}

/** Steers the page, and is the handle that moves its view. */
export function BrowserToolbar({ tab, page, review, isAlone }: BrowserToolbarProps) {
  const { t } = useTranslator()
  const { id } = tab
  // Subscribes to the whole status, so any change of it renders the bar again, not just a change
  // of these three values.
  const { canGoBack, canGoForward, isLoading } = useStore(page.status)
  const drag = (press: PointerEvent<HTMLElement>) => {
    // Presses on controls must not start a drag. closest looks at the target and its ancestors, so
    // a press on the icon inside the reload button finds that button and stops here, while one on
    // the bar's background goes on.
    if ((press.target as Element).closest('input, button')) return
    // A page without a title is dragged under the generic browser label.
    dragView(press, id, tab.title || t('app.labels.browser'))
  }

  // Commenting is offered just while an agent is connected, since useReview in the pane suspends a
  // review that has none. The progress bar is mounted while the page loads and states no value,
  // which makes it indeterminate to assistive technology.
  return (
    <header
      className="view-bar browser-toolbar is-draggable"
      data-guide="browser-toolbar"
      onPointerDown={drag}
    >
      <IconButton
        className="is-foldable is-last"
        label={t('common.actions.back')}
        disabled={!canGoBack}
        onClick={() => page.goBack()}
      >
        <ArrowLeft />
      </IconButton>
      <IconButton
        className="is-foldable"
        label={t('browser.toolbar.forward')}
        disabled={!canGoForward}
        onClick={() => page.goForward()}
      >
        <ArrowRight />
      </IconButton>
      <IconButton className="is-foldable" label={t('browser.toolbar.reload')} onClick={() => page.reload()}>
        <RotateCw />
      </IconButton>
      <AddressBar id={id} page={page} />
      <NetworkChip tab={tab} />
      <AttachedFilesChip page={page} />
      <AgentChip tab={tab} page={page} />
      {connectedAgentPane(tab) !== null && <CommentButton page={page} review={review} />}
      <ProfileButton tab={tab} page={page} />
      <BarMenuButton
        label={t('browser.toolbar.moreActions')}
        rows={onClose => <MoreMenuRows page={page} onClose={onClose} />}
      />
      {!isAlone && (
        <IconButton
          className="is-foldable"
          label={t('browser.toolbar.moveToTab')}
          onClick={() => detachViewToGroup(id)}
        >
          <PanelTop />
        </IconButton>
      )}
      <IconButton label={t('browser.toolbar.closePane')} onClick={() => closeLeaf(id)}>
        <X />
      </IconButton>
      {isLoading && (
        <div
          className="progress-bar browser-progress"
          role="progressbar"
          aria-label={t('common.states.loading')}
        />
      )}
    </header>
  )
}

/** Shown when the page comes through the network of the tab's machine. */
function NetworkChip({ tab }: { tab: BrowserTabView }) {
  const { t } = useTranslator()
  const machine = useMachineName()
  const isRemote = useShell(isRemoteMachine)
  // The policy belongs to the profile of this tab, so two tabs on the same machine can differ in
  // whether they show the chip.
  const { policy } = browserProfile(useBrowserProfiles(), tab.browserProfileId)
  // Both conditions are needed, as in the pane's useStorageScope: a local machine shows no chip
  // even if the profile's policy asks for the machine's network.
  if (!isRemote || !policy.machineNetwork) return null

  return (
    <span className="browser-network" title={t('browser.toolbar.networkTitle', { machine })}>
      {t('browser.toolbar.networkChip', { machine })}
    </span>
  )
}
