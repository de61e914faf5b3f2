import { answerCore, askCore, tellCore } from '../core-connection'
import { element } from '../front/element'
import { rootElement } from '../root-element'
import { followSetup } from '../setup'
import type { SiteActions, SiteNotice } from '../site-messages'
import type { NewWindowEvent } from './controlled-frame'
import { keepPressedFocus } from './pressed-focus'
import { SiteElement } from './site-element'
import css from './site-layer.css?inline'

const sites = new Map<string, SiteElement>()
let layer: HTMLElement | undefined

/** Keeps the browser pages of the window. Chromium loads a page anew when its element is moved, so none ever is. */
export function serveSiteLayer(): void {
  answerCore('shell:open-site', async (key: string, partition: string) => {
    layer ??= await createLayer()
    addSite(key, partition).frame.src = `about:blank#${key}`
  })
  answerCore('shell:site', (key: string, action: keyof SiteActions, ...values: never[]) => {
    const site = sites.get(key)
    if (action === 'close') sites.delete(key)
    return (site?.[action] as ((...values: never[]) => unknown) | undefined)?.apply(site, values)
  })
}

function addSite(key: string, partition: string): SiteElement {
  const tell = (notice: SiteNotice) => tellCore('shell:site-notice', key, notice)
  const mayPrint = () => askCore('shell:may-print', key) as Promise<boolean>
  const site = new SiteElement(layer!, partition, tell, openPopup, mayPrint)
  sites.set(key, site)
  site.frame.id = key
  return site
}

/** The popup keeps its opener, and outlives it. */
function openPopup(event: NewWindowEvent): string {
  const key = crypto.randomUUID()
  event.window.attach(addSite(key, event.partition).frame)
  return key
}

async function createLayer(): Promise<HTMLElement> {
  const root = await rootElement
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(css)
  document.adoptedStyleSheets.push(sheet)
  const created = element('div', { className: 'shell-sites' })
  root.append(created)
  // Sites have their own zoom, and their boxes are window pixels.
  followSetup('scale', scale => {
    created.style.zoom = String(1 / scale)
  })
  passDragsOver(created)
  keepPressedFocus()
  return created
}

/** Without this, a divider or a tab would be lost as soon as it is dragged over a site. */
function passDragsOver(pages: HTMLElement): void {
  const release = () => pages.classList.remove('is-passed-over')
  addEventListener('pointerdown', () => pages.classList.add('is-passed-over'), true)
  for (const type of ['pointerup', 'dragend']) addEventListener(type, release, true)
  // The press itself takes the keyboard from the site, which is no reason to end.
  addEventListener('blur', ({ target }) => target === window && release(), true)
  // A drag of the system's own begins with this, and ends with "dragend".
  addEventListener('pointercancel', ({ pointerType }) => pointerType === 'touch' && release(), true)
}
