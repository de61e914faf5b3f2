import { readLeftRailSections } from '../../../domain/workspaces/rail-sections'
import { keepInStorage } from '../state/keep-in-storage'

/** What the user has folded and unfolded. */
export function keepLeftRailSections(): () => void {
  return keepInStorage('leftRailSections', 'quilfen.left-rail-sections.v1', readLeftRailSections)
}
