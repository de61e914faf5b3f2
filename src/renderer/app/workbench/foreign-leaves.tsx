/*
 * Stands in for leaves that cannot be drawn here: a notice as the surface, a crossed-out icon, and
 * a title taken from the stored item.
 */
import { CircleOff } from 'lucide-react'
import { baseName } from '../../../domain/files/paths'
import { t } from '../../../locales/i18n'
import { useTranslator } from '../../kit/localization/use-translator'
import { ViewNotice } from '../../kit/look/view-notice'
import type { LeafViews } from '../../model/views/view-kinds'
import { leafItem } from '../../model/views/view-kinds'
import { removeForeignLeaf } from '../../model/workbench/page-workbench'

/** What another client has put into the layout, and this one cannot show. */
export const FOREIGN_LEAVES: LeafViews = {
  Surface: Unavailable,
  Icon: () => <CircleOff />,
  // A document is titled by the last part of its path. Anything else, a leaf without an item
  // included, gets the browser label.
  title(state, leafId) {
    const item = leafItem(state, leafId)
    return item?.kind === 'document' ? baseName(item.path) : t('app.labels.browser')
  },
  close: removeForeignLeaf,
}

/**
 * Has to stay a hoisted function declaration, as FOREIGN_LEAVES refers to it while the module is
 * still being evaluated.
 */
function Unavailable() {
  const { t } = useTranslator()
  return <ViewNotice>{t('app.panes.unavailable')}</ViewNotice>
}
