/*
 * Describes the sidebar's history tab: a title, a list fetched as a separate chunk when first
 * rendered, and a refresh button. The list and the button share the state of the history store,
 * which is reset when the panel unmounts.
 */
import { lazy, useEffect } from 'react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { RefreshButton } from '../../../kit/look/refresh-button'
import type { SidebarPanelProps, SidebarRefresh, SidebarSection } from '../../files/sidebar/sidebar-section'
import { forgetHistory, pastConversations, refreshHistory } from './history-store'

export const historySection: SidebarSection = {
  id: 'history',
  Title: () => useTranslator().t('files.sidebar.tabs.history'),
  Panel,
  Actions,
  refresh: refreshHistory,
}

const ConversationList = lazy(async () => ({
  default: (await import('./conversation-list')).ConversationList,
}))

function Panel({ visible }: SidebarPanelProps) {
  // Hands `forgetHistory` to React as the cleanup, so hiding the panel keeps the listings and only
  // unmounting it drops them.
  useEffect(() => forgetHistory, [])
  return visible && <ConversationList />
}

function Actions({ refreshing, onRefresh }: SidebarRefresh) {
  const { t } = useTranslator()
  const isLoading = pastConversations.use(state => state.isLoading)
  return (
    <RefreshButton
      label={t('files.sidebar.refreshHistory')}
      refreshing={refreshing || isLoading}
      onRefresh={onRefresh}
    />
  )
}
