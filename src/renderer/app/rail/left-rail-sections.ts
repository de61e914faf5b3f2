import { type LeftRailSections, readLeftRailSections } from '../../../domain/workspaces/rail-sections'
import { shell } from '../state/shell-store'

const STORAGE_KEY = 'quilfen.left-rail-sections.v1'

/** Brings back what the user has folded and unfolded, and stores each change. */
export function keepLeftRailSections(): () => void {
  shell.setState({ leftRailSections: loadLeftRailSections() })
  return shell.subscribe(({ leftRailSections }) => leftRailSections, saveLeftRailSections)
}

function loadLeftRailSections(): LeftRailSections {
  return readLeftRailSections(localStorage.getItem(STORAGE_KEY))
}

function saveLeftRailSections(sections: LeftRailSections): void {
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(sections))
  } catch (failure) {
    // A full storage must not keep the user from folding.
    reportError(failure)
  }
}
