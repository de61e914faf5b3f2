import { type FirstRunQuestion, firstRunQuestion } from '../../../domain/startup/first-run-question'
import { useShell } from '../../model/state/shell-store'
import { firstRun } from './first-run-store'

/** What the window asks its new user now. */
export function useFirstRunQuestion(): FirstRunQuestion | null {
  const known = firstRun.use(state => state)
  return useShell(state => firstRunQuestion({ ...state, ...known }))
}
