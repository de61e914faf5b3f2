/*
 * Works out how wide both sidebars are drawn and changes those widths. `shownSidebars` derives
 * widths and limits from the preferences, the window's width and the app's scale, so nothing
 * derived is stored. `setSidebarWidth` alters only the shell's state and can run on every pointer
 * move, and `saveSidebarWidths` then passes the result to `changePreferences`. `keepWindowWidth`
 * supplies the window's width that the rest depends on.
 */
import {
  clampRoundedNumber,
  effectiveSidebarWidths,
  FILE_SIDEBAR_WIDTH,
  LEFT_RAIL_WIDTH,
  maxFileSidebarWidth,
  maxLeftRailWidth,
} from '../../../domain/workbench/sidebar-widths'
import { changePreferences } from '../../model/preferences/change-preferences'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'

export type SidebarSide = 'left' | 'files'

/** A sidebar as it is drawn, in style pixels, with the widths that the user can give it now. */
export interface ShownSidebar {
  isOpen: boolean
  width: number
  min: number
  max: number
}

export function shownSidebars({ preferences, windowWidth }: ShellState): Record<SidebarSide, ShownSidebar> {
  const { leftSidebarOpen, fileSidebarOpen, leftSidebarWidth, fileSidebarWidth } = preferences
  // Window pixels become style pixels: a window 1500 wide at a scale of 1.25 has room for 1200.
  const room = windowWidth / preferences.appScale
  const { leftWidth, rightWidth } = effectiveSidebarWidths(
    room,
    { isOpen: leftSidebarOpen, preferredWidth: within(LEFT_RAIL_WIDTH, leftSidebarWidth) },
    { isOpen: fileSidebarOpen, preferredWidth: within(FILE_SIDEBAR_WIDTH, fileSidebarWidth) },
  )
  // Each maximum depends on the width that the other sidebar shows, and a closed one counts as 0.
  // Opening one sidebar can therefore lower the maximum of the other.
  return {
    left: {
      isOpen: leftSidebarOpen,
      width: leftWidth,
      min: LEFT_RAIL_WIDTH.min,
      max: maxLeftRailWidth(room, fileSidebarOpen ? rightWidth : 0),
    },
    files: {
      isOpen: fileSidebarOpen,
      width: rightWidth,
      min: FILE_SIDEBAR_WIDTH.min,
      max: maxFileSidebarWidth(room, leftSidebarOpen ? leftWidth : 0),
    },
  }
}

/** Draws a sidebar at another width, as far as there is room. The other one keeps the width that it shows. */
export function setSidebarWidth(side: SidebarSide, width: number): void {
  // Measured before the change, so the limits are those of the current layout. The width shown for
  // the other sidebar is written as its preference, which may replace a wider one that did not
  // fit.
  const { left, files } = shownSidebars(shell.getState())
  const wanted = within({ left, files }[side], width)
  shell.setState(({ preferences }) => ({
    preferences: {
      ...preferences,
      leftSidebarWidth: side === 'left' ? wanted : left.width,
      fileSidebarWidth: side === 'files' ? wanted : files.width,
    },
  }))
}

/**
 * Passes on both widths, because setting one may have changed the other as well.
 */
export function saveSidebarWidths(): void {
  const { leftSidebarWidth, fileSidebarWidth } = shell.getState().preferences
  changePreferences({ leftSidebarWidth, fileSidebarWidth })
}

/** Keeps the room for the sidebars known. */
export function keepWindowWidth(): () => void {
  // Needed once at the start too, since 'resize' only reports later changes. The function returned
  // stops the listening.
  const measure = () => shell.setState({ windowWidth: innerWidth })
  measure()
  addEventListener('resize', measure)
  return () => removeEventListener('resize', measure)
}

function within({ min, max }: { min: number; max: number }, width: number): number {
  return clampRoundedNumber(width, min, min, max)
}
