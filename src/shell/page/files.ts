import { notAvailable } from '../not-available'
import './page-shell'

/** The local path of a dropped file, '' when it has none. */
export function pathOf(file: File): Promise<string> {
  return pageShell.pathOf(file)
}

/** What `<img>`, `<video>` and `fetch` take for a "quillfen-media:" address. */
export function mediaUrl(_address: string): string {
  return notAvailable()
}
