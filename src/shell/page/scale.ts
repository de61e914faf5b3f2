import { rootElement } from './root-element'
import { followSetup } from './setup'

/** CSS zoom on the root element: positions in the window stay as they are, while all lengths grow. */
export async function followScale(): Promise<void> {
  const root = await rootElement
  followSetup('scale', factor => {
    root.style.zoom = String(factor)
  })
}
