/*
 * Provides the changes tab of the sidebar: its title with a count, its panel, its refresh button
 * and what a refresh does. All of them work on the changes store, so the title can count files
 * while the list is not mounted.
 */
import { lazy, useEffect, useMemo } from 'react'
import { groupChanges } from '../../../../domain/git/git-status'
import { useTranslator } from '../../../kit/localization/use-translator'
import { RefreshButton } from '../../../kit/look/refresh-button'
import type { SidebarPanelProps, SidebarRefresh, SidebarSection } from '../../files/sidebar/sidebar-section'
import { readFrontDiff } from '../diff/diff-views'
import { changes, forgetChanges, refreshChanges, useChanges, useIsReadingChanges } from './changes-store'

export const changesSection: SidebarSection = { id: 'diffs', Title, Panel, Actions, refresh }

const ChangeList = lazy(async () => ({ default: (await import('./change-list')).ChangeList }))

async function refresh(): Promise<void> {
  // The diff in front is read along with the list, so both are renewed by one refresh.
  await Promise.all([refreshChanges(), readFrontDiff()])
}

function Title() {
  const { t } = useTranslator()
  const listing = useChanges()?.listing
  const search = changes.use(state => state.search)
  const count = useMemo(
    () => (listing ? groupChanges(listing, search).trackedTotals.files : 0),
    [listing, search],
  )

  return (
    <>
      {t('files.sidebar.tabs.changes')}
      {count > 0 && <small>{count}</small>}
    </>
  )
}

function Panel({ visible }: SidebarPanelProps) {
  // The effect does nothing on mounting and hands React forgetChanges as its cleanup. Merely
  // hiding the panel unmounts the list with its subscriptions but keeps the answers.
  useEffect(() => forgetChanges, [])
  return visible && <ChangeList />
}

function Actions({ refreshing, onRefresh }: SidebarRefresh) {
  const { t } = useTranslator()
  // Reads that were not started by this button make it busy too.
  const isReading = useIsReadingChanges()
  return (
    <RefreshButton
      label={t('files.sidebar.refreshChanges')}
      refreshing={refreshing || isReading}
      onRefresh={onRefresh}
    />
  )
}
