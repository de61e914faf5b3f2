import { MEDIA_HOST, MEDIA_SITES } from '../media-host'
import './page-shell'

/** The local path of a dropped file, '' when it has none. */
export function pathOf(file: File): Promise<string> {
  return pageShell.pathOf(file)
}

/** Local files as other programs take them out of a drag. */
export function filesAt(paths: readonly string[]): Promise<File[]> {
  return pageShell.filesAt(paths)
}

/** What `<img>`, `<video>` and `fetch` take for a "quillfen-media:" address. */
export function mediaUrl(address: string): string {
  return address.replace('quillfen-media://', `https://${MEDIA_HOST}/`)
}

/** What frames take for it. Those with the same one share a process, and no other has a part in that. */
export function mediaFrameUrl(address: string): string {
  return address.replace('quillfen-media://', `https://${crypto.randomUUID()}${MEDIA_SITES}/`)
}

export function mediaAddress(url: string): string {
  return url.replace(`https://${MEDIA_HOST}/`, 'quillfen-media://')
}
