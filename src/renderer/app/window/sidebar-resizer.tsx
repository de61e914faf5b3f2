/*
 * Draws the edge between a sidebar and the workbench as a focusable separator that reports its
 * width and limits to assistive technology. A press hands over to the drag in `sidebar-resize`,
 * while arrow keys are handled here in fixed steps. Both ways set the width through
 * `setSidebarWidth` and save it only if it changed.
 */
import type { KeyboardEvent } from 'react'
import { useTranslator } from '../../kit/localization/use-translator'
import { shell, useShell } from '../../model/state/shell-store'
import { startFileSidebarResize, startLeftRailResize } from './sidebar-resize'
import { type SidebarSide, saveSidebarWidths, setSidebarWidth, shownSidebars } from './sidebars'
import './sidebar-resizer.css'

/**
 * The arrow keys are mirrored because each one moves the edge in its own direction: to the right
 * widens the left rail but narrows the file sidebar.
 */
const SIDES = {
  left: {
    className: 'left-rail-resizer',
    label: 'app.sidebar.resizeLeft',
    startResize: startLeftRailResize,
    widerKey: 'ArrowRight',
    narrowerKey: 'ArrowLeft',
  },
  files: {
    className: 'file-sidebar-resizer',
    label: 'app.sidebar.resizeRight',
    startResize: startFileSidebarResize,
    widerKey: 'ArrowLeft',
    narrowerKey: 'ArrowRight',
  },
} as const

/**
 * In style pixels, the unit of the widths, so a press takes 300 to 310 or 290 within the limits.
 */
const KEY_STEP = 10

/** The inner edge of a sidebar, which the pointer and the arrow keys move. */
export function SidebarResizer({ side }: { side: SidebarSide }) {
  const { t } = useTranslator()
  const { className, label, startResize } = SIDES[side]
  // Three selectors that each return a number keep the edge from being drawn again on unrelated
  // changes, as `shownSidebars` makes a new object on each call.
  const width = useShell(state => shownSidebars(state)[side].width)
  const min = useShell(state => shownSidebars(state)[side].min)
  const max = useShell(state => shownSidebars(state)[side].max)

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot have a value
    <div
      className={`sidebar-resizer ${className}`}
      role="separator"
      tabIndex={0}
      aria-orientation="vertical"
      aria-label={t(label)}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={width}
      onPointerDown={startResize}
      onKeyDown={press => resizeByKey(press, side)}
    />
  )
}

function resizeByKey(press: KeyboardEvent, side: SidebarSide): void {
  const { widerKey, narrowerKey } = SIDES[side]
  // Other keys, such as Tab, keep their usual effect because the default is prevented only below
  // this line.
  if (press.key !== widerKey && press.key !== narrowerKey) return
  press.preventDefault()
  const { width } = shownSidebars(shell.getState())[side]
  setSidebarWidth(side, press.key === widerKey ? width + KEY_STEP : width - KEY_STEP)
  // Reads the state again, since the limits may have held the width back. At the maximum, another
  // step outwards changes nothing and saves nothing.
  if (shownSidebars(shell.getState())[side].width !== width) saveSidebarWidths()
}
