/*
 * Writes theme and fonts onto the root element, where style sheets can read them, and puts the
 * resolved theme back into the shell. One function does all of it, run at the start, on changed
 * preferences and on a changed system theme.
 */
import { shell } from '../state/shell-store'

/** Draws the page in the theme and the fonts of the preferences, and follows the system's theme if it is to. */
export function keepPageLook(): () => void {
  const systemLight = matchMedia('(prefers-color-scheme: light)')
  const apply = () => {
    const { preferences, theme: shownTheme } = shell.getState()
    const { colorTheme, uiFontFamily, uiFontSize, editorFontFamily, editorFontSize, editorLineHeight } =
      preferences
    const theme = colorTheme === 'system' ? (systemLight.matches ? 'light' : 'dark') : colorTheme
    const { dataset, style } = document.documentElement
    dataset.theme = theme
    style.setProperty('--ui-font', uiFontFamily)
    style.setProperty('--ui-font-size', `${uiFontSize}px`)
    style.setProperty('--editor-font', editorFontFamily)
    style.setProperty('--editor-font-size', `${editorFontSize}px`)
    style.setProperty('--editor-line-height', `${editorLineHeight}`)
    // Only the preferences are watched, so storing the theme does not run this again.
    if (theme !== shownTheme) shell.setState({ theme })
  }

  systemLight.addEventListener('change', apply)
  // Without firing at once, the page would stay undrawn until the first change.
  const unsubscribe = shell.subscribe(({ preferences }) => preferences, apply, { fireImmediately: true })
  return () => {
    systemLight.removeEventListener('change', apply)
    unsubscribe()
  }
}
