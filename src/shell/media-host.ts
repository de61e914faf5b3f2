/** The name under which window pages reach private addresses. Chromium maps it to the media server of the day. */
export const MEDIA_HOST = 'quillfen-media.localhost'

/** Also one below it, as a frame has that shares its process with no other. */
export function isMediaHost(host: string): boolean {
  return `.${host}`.endsWith(`.${MEDIA_HOST}`)
}
