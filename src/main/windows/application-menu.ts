/*
 * Builds the whole menu bar at once from labels in the current language. An entry either calls a
 * function of the application or names an action that is left to the shell. The platform decides
 * on some keys and on the entries for hiding applications, and the entry for updates appears only
 * where the update manager offers them. Two small helpers keep the zoom keys and the editing
 * entries alike.
 */
import { versions } from '../../generated/versions'
import { t } from '../../locales/i18n'
import { quit } from '../../shell/application'
import { question, setMenuBar } from '../../shell/front'
import { hideApplications } from '../../shell/hide-applications'
import type { EditAction, Item } from '../../shell/menu-item'
import type { OpenRequests } from '../open-requests/open-requests'
import { PRODUCT_NAME } from '../product'
import type { UpdateManager } from '../updates/update-manager'
import { requestAppearanceZoom, requestCloseView } from './app-commands'

/** In the language of the moment, so it is set again whenever that changes. */
export function setApplicationMenu(openRequests: OpenRequests, updates: UpdateManager): void {
  // Read once for the whole bar, although `zoomStroke` asks the platform for itself.
  const isMac = process.platform === 'darwin'
  setMenuBar([
    {
      label: PRODUCT_NAME,
      items: [
        { label: t('main.menu.about', { name: PRODUCT_NAME }), does: showAbout },
        ...(updates.isOffered
          ? [{ label: t('main.menu.checkForUpdates'), does: () => updates.check() }]
          : []),
        'line',
        ...(isMac ? hidingItems() : []),
        { label: t('main.menu.quit', { name: PRODUCT_NAME }), stroke: 'Meta+Q', does: quit },
      ],
    },
    {
      label: t('main.menu.file'),
      items: [
        { label: t('main.menu.openAsWorkspace'), does: () => openRequests.askForPaths() },
        { label: t('main.menu.closeView'), stroke: 'Meta+W', does: requestCloseView },
      ],
    },
    {
      label: t('main.menu.edit'),
      items: [
        edit('undo'),
        edit('redo'),
        'line',
        edit('cut'),
        edit('copy', 'Meta+C'),
        edit('paste', 'Meta+V'),
        edit('pasteAndMatchStyle'),
        edit('delete'),
        edit('selectAll', 'Meta+A'),
      ],
    },
    {
      label: t('main.menu.view'),
      items: [
        { label: t('main.menu.zoomIn'), stroke: zoomStroke('+'), does: () => requestAppearanceZoom(1) },
        { label: t('main.menu.zoomOut'), stroke: zoomStroke('-'), does: () => requestAppearanceZoom(-1) },
        { label: t('main.menu.actualSize'), stroke: zoomStroke('0'), does: () => requestAppearanceZoom(0) },
        'line',
        {
          label: t('main.menu.toggleFullScreen'),
          stroke: isMac ? 'Meta+Ctrl+F' : 'F11',
          does: 'toggleFullScreen',
        },
      ],
    },
    {
      label: t('main.menu.window'),
      items: [
        { label: t('main.menu.minimize'), stroke: isMac ? 'Meta+M' : undefined, does: 'minimize' },
        { label: t('main.menu.zoom'), does: 'zoom' },
        'line',
        { label: t('main.menu.bringAllToFront'), does: 'bringAllToFront' },
      ],
    },
  ])
}

/**
 * Ends with a line of its own, which parts these entries from the one for quitting. Elsewhere than
 * on a Mac the list is left out, and the line before it does that.
 */
function hidingItems(): Item[] {
  return [
    {
      label: t('main.menu.hide', { name: PRODUCT_NAME }),
      stroke: 'Meta+H',
      does: () => hideApplications('hide'),
    },
    { label: t('main.menu.hideOthers'), stroke: 'Meta+Alt+H', does: () => hideApplications('hideOthers') },
    { label: t('main.menu.showAll'), does: () => hideApplications('showAll') },
    'line',
  ]
}

/** Programs in terminals have no use for Control with these keys. */
function zoomStroke(key: string): string {
  // For `+` this gives `Meta++` on a Mac and `Ctrl++` elsewhere: the first plus joins, the second
  // is the key.
  return `${process.platform === 'darwin' ? 'Meta' : 'Ctrl'}+${key}`
}

/**
 * The action is also the last part of the label's key, so a new one needs a text under `main.menu`
 * with exactly that name. Without a stroke the entry is given no key here.
 */
function edit(action: EditAction, stroke?: string): Item {
  return { label: t(`main.menu.${action}`), stroke, does: action }
}

function showAbout(): void {
  // Nothing depends on the answer, so it is not waited for. Enter and Escape both choose the only
  // button.
  void question({
    tone: 'info',
    message: PRODUCT_NAME,
    detail: versions.products.desktop,
    buttons: [t('common.actions.ok')],
    enter: 0,
    escape: 0,
  })
}
