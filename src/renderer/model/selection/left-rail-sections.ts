/*
 * Ties the leftRailSections of the shell store to storage and gives other code a way to change
 * them.
 */
import { type LeftRailSections, readLeftRailSections } from '../../../domain/workspaces/rail-sections'
import { keepInStorage } from '../state/keep-in-storage'
import { shell } from '../state/shell-store'

/** What the user has folded and unfolded. */
export function keepLeftRailSections(): () => void {
  return keepInStorage(shell, 'leftRailSections', 'quilfen.left-rail-sections.v1', readLeftRailSections)
}

/**
 * The change gets the sections as they are at that moment, so calls in a row build on each other.
 */
export function changeLeftRailSections(change: (sections: LeftRailSections) => LeftRailSections): void {
  shell.setState(({ leftRailSections }) => ({ leftRailSections: change(leftRailSections) }))
}
