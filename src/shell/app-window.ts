import type { Box } from './box'
import type { On } from './subscription'

/** The shell's own dialogs are in no list of windows. */
export type WindowRole = 'main' | 'panel' | 'guide' | 'dialog'

export interface WindowState {
  open: boolean
  focused: boolean
  minimised: boolean
  /** Also while it is minimised, if it comes back that way. */
  maximised: boolean
  fullScreen: boolean
  unsaved: boolean
  box: Box
  /** The box that the window has when it is neither maximised, minimised nor full screen. */
  normalBox: Box
}

export interface AppWindow {
  /** The number of the window's page; it stays the same over reloads. */
  readonly windowId: number
  readonly role: WindowRole
  readonly state: Readonly<WindowState>
  raise(): void
  /** Until it is raised. */
  minimize(): void
  /** Holds when the window is to close and its page is too busy to tell in time. */
  setUnsaved(unsaved: boolean): void
  focusPage(): void
  place(box: Box): void
  setFullScreen(on: boolean): void
  scale(factor: number): void
  close(): void
  changed: On
  loaded: On
  closing: On
  closed: On
}
