import { versions } from '../../generated/versions'
import { t } from '../../locales/i18n'
import { quit } from '../../shell/application'
import { question, setMenuBar } from '../../shell/front'
import type { EditAction, Item } from '../../shell/menu-item'
import { PRODUCT_NAME } from '../product'
import { requestAppearanceZoom, requestCloseView } from './app-commands'

/** In the language of the moment, so it is set again whenever that changes. */
export function setApplicationMenu(): void {
  setMenuBar([
    {
      label: PRODUCT_NAME,
      items: [
        { label: t('main.menu.about', { name: PRODUCT_NAME }), does: showAbout },
        'line',
        { label: t('main.menu.quit', { name: PRODUCT_NAME }), stroke: command('Q'), does: quit },
      ],
    },
    {
      label: t('main.menu.file'),
      items: [{ label: t('main.menu.closeView'), stroke: command('W'), does: requestCloseView }],
    },
    {
      label: t('main.menu.edit'),
      items: [
        edit('undo'),
        edit('redo'),
        'line',
        edit('cut'),
        edit('copy'),
        edit('paste'),
        edit('pasteAndMatchStyle'),
        edit('delete'),
        edit('selectAll'),
      ],
    },
    {
      label: t('main.menu.view'),
      items: [
        { label: t('main.menu.zoomIn'), stroke: command('Plus'), does: () => requestAppearanceZoom(1) },
        { label: t('main.menu.zoomOut'), stroke: command('-'), does: () => requestAppearanceZoom(-1) },
        { label: t('main.menu.actualSize'), stroke: command('0'), does: () => requestAppearanceZoom(0) },
        'line',
        { label: t('main.menu.toggleFullScreen'), stroke: 'F11', does: 'toggleFullScreen' },
      ],
    },
    {
      label: t('main.menu.window'),
      items: [
        { label: t('main.menu.minimize'), does: 'minimize' },
        { label: t('main.menu.zoom'), does: 'zoom' },
        'line',
        { label: t('main.menu.bringAllToFront'), does: 'bringAllToFront' },
      ],
    },
  ])
}

function command(key: string): string {
  return `${process.platform === 'darwin' ? 'Meta' : 'Ctrl'}+${key}`
}

function edit(action: EditAction): Item {
  return { label: t(`main.menu.${action}`), does: action }
}

function showAbout(): void {
  void question({
    tone: 'info',
    message: PRODUCT_NAME,
    detail: versions.products.desktop,
    buttons: [t('common.actions.ok')],
    enter: 0,
    escape: 0,
  })
}
