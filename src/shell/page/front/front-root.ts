import { rootElement } from '../root-element'
import { followSetup } from '../setup'
import { isDialogWindow } from './dialog-window'
import css from './front.css?inline'
import { spoken } from './spoken'

/**
 * Where the shell draws: beside the page's body and in a tree of its own, so that the styles of neither side
 * reach the other.
 */
export const frontRoot: Promise<ShadowRoot> = rootElement.then(root => {
  const host = document.createElement('shell-front')
  host.className = isDialogWindow ? 'is-dialog-window' : ''
  followSetup('words', ({ language }) => {
    host.lang = language
  })
  const front = host.attachShadow({ mode: 'open' })
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(css)
  front.adoptedStyleSheets = [sheet]
  front.append(spoken)
  root.append(host)
  return front
})
