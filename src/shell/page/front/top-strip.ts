import { IS_MAC } from '../input-stroke'
import { rootElement } from '../root-element'
import { followSetup } from '../setup'
import { isDialogWindow } from './dialog-window'
import { element } from './element'
import { frontRoot } from './front-root'
import { MenuBar } from './menu-bar'

/** Chromium draws its buttons over a top corner, on a Mac the left one, in window pixels whatever the scale. */
const BUTTONS_WIDTH = IS_MAC ? 80 : 110
const BUTTONS_HEIGHT = 28

/** The strip along the top edge: it holds the menus and moves the window. */
export async function drawTopStrip(): Promise<void> {
  const root = await rootElement
  const front = await frontRoot
  const menuBar = new MenuBar(front)
  const strip = element('div', { className: 'top-strip' }, menuBar.row)
  front.append(strip)

  if (!isDialogWindow) followSetup('menus', menus => menuBar.draw(menus))
  followSetup('scale', scale => {
    root.style.setProperty('--top-strip', `max(var(--row, 28px), ${BUTTONS_HEIGHT / scale}px)`)
    strip.style[IS_MAC ? 'paddingLeft' : 'paddingRight'] = `${BUTTONS_WIDTH / scale}px`
    // To measure at once would hold up the parser, which has not asked for the page's scripts yet.
    requestAnimationFrame(alignWithButtons)
  })
  for (const type of ['load', 'resize']) addEventListener(type, alignWithButtons)
  colourWindowFrame(root, strip)

  /** The buttons keep their distance from the window's outer edge, which has a border unless it is maximised. */
  function alignWithButtons(): void {
    // While a window opens, it may not know its outer size yet.
    const border = Math.max(0, outerWidth - innerWidth) / 2
    menuBar.row.style.height = `${(BUTTONS_HEIGHT - 2 * border) / Number(root.style.zoom || 1)}px`
  }
}

/** Chromium paints the window's border and buttons to match the page's theme colour. */
function colourWindowFrame(root: HTMLElement, strip: HTMLElement): void {
  const colour = element('meta', { name: 'theme-color' })
  const update = () => {
    colour.content = getComputedStyle(strip).backgroundColor
  }
  matchMedia('(prefers-color-scheme: dark)').addEventListener('change', update)
  root.append(colour)
  update()
}
