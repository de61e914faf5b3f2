/** The name under which window pages reach private addresses. Chromium maps it to the media server of the day. */
export const MEDIA_HOST = 'quillfen-media.localhost'

/** The ending of its names for frames. Each name is a site, whose frames share their process with no other. */
export const MEDIA_SITES = '.quillfen-media'

export function isMediaHost(host: string): boolean {
  return host === MEDIA_HOST || host.endsWith(MEDIA_SITES)
}
