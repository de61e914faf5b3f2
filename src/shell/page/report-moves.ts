import { tellCore } from './core-connection'

/** Only pages hear from Chromium that a window is moved, resized, minimised or shown again. */
export function reportMoves(): void {
  const report = () => tellCore('shell:moved')
  for (const type of ['move', 'resize']) addEventListener(type, report)
  document.addEventListener('visibilitychange', report)
}

const PANEL_CHECK_MS = 250

/** A panel is not told that it is moved. */
export function reportPanelMoves(): void {
  let reported = ''
  setInterval(() => {
    const place = [screenX, screenY, outerWidth, outerHeight].join()
    if (place !== reported) tellCore('shell:moved')
    reported = place
  }, PANEL_CHECK_MS)
}
