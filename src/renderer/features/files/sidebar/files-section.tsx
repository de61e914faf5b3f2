/*
 * Describes the files tab of the sidebar. Its title is translated as it renders, while the panel
 * and the refresh code come in through dynamic imports when they are first needed.
 */
import { lazy } from 'react'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { SidebarSection } from './sidebar-section'

export const filesSection: SidebarSection = {
  id: 'files',
  Title: () => useTranslator().t('files.sidebar.tabs.files'),
  Panel: lazy(async () => ({ default: (await import('../tree/file-explorer')).FileExplorer })),
  refresh: async () => (await import('../explorer/listings')).refreshExplorer(),
}
