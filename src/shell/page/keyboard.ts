import './page-shell'

/** The frame or site that has the user's keyboard, wherever Chromium or an agent has put the focus for a moment. */
export function usersFrame(): HTMLElement | undefined {
  return pageShell.usersFrame()
}
