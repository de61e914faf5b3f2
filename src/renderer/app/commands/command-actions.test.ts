/*
 * Runs commands in quick succession against an opened page, to check that each one acts on what
 * the one before it is about to bring.
 */
import { expect, test } from 'vitest'
import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import { submitNewWorkspace } from '../../features/workspaces/new-workspace'
import { tabsInScope } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { openPage } from '../../testing/open-page'
import { commandActions } from './command-actions'

test('whoever opens a terminal and closes it before it shows keeps the one in front', async () => {
  const { home } = await openPage()
  await submitNewWorkspace('app', home)
  const tabs = () => tabsInScope(shell.getState()).map(({ id }) => id)
  const before = tabs()
  // Both start before either is awaited, as with two quick key presses. The close must hit the new
  // tab and not the one that was in front.
  await Promise.all([commandActions['new-tab'](), commandActions['close-tab']()])
  expect(tabs()).toEqual(before)
})

test('two quick presses for the next server lead to the second one', async () => {
  const { quilfen } = await openPage()
  const connectionProfiles = ['one', 'two'].map(
    connectionId =>
      ({ connectionId, displayName: connectionId, hostnames: [] }) as unknown as ConnectionProfile,
  )
  shell.setState({ connectionProfiles })
  // The connection never completes, so the first switch is still under way at the second press,
  // which has to lead on from `one`.
  quilfen.connectRemote = () => new Promise(() => {})
  for (const expected of ['one', 'two']) {
    // Not awaited, since it would never end. The expectation relies on the switch being entered in
    // the state before the first wait.
    void commandActions['next-server']()
    expect(shell.getState().switchingConnectionId).toBe(expected)
  }
})
