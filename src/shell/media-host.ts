/** The name under which window pages reach private addresses. Chromium maps it to the media server of the day. */
export const MEDIA_HOST = 'quillfen-media.localhost'
