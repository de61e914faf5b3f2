import './page-shell'

/** The site that has the user's keyboard, wherever Chromium or an agent has put the focus for a moment. */
export function usersSite(): HTMLElement | undefined {
  return pageShell.usersSite()
}
