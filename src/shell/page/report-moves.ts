import { tellCore } from './core-connection'

/** Only pages hear from Chromium that a window is moved, resized, minimised or shown again. */
export function reportMoves(): void {
  const report = () => tellCore('shell:moved')
  for (const type of ['move', 'resize']) addEventListener(type, report)
  document.addEventListener('visibilitychange', report)
}
