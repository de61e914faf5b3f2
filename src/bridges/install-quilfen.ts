import { createQuilfen, type Quilfen } from './quilfen'

declare global {
  /** The page's only way to the core, installed before the page's own scripts run. */
  var quilfen: Quilfen
}

globalThis.quilfen = createQuilfen()
