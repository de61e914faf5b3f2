/** What comes at once, such as the text of a document that has just been opened anew, is no reason to refuse keys. */
const PAUSE_MS = 50

/**
 * Nobody hears the keys that are pressed in a document without a root element, and Chromium closes the window for some of
 * them. Tells when this one has the keyboard so, and when it no longer does.
 */
export function watchRoot(tell: (isDeaf: boolean) => void): void {
  let isDeaf = false
  const look = () => {
    const isNow = !document.documentElement && document.hasFocus()
    if (isNow === isDeaf) return
    isDeaf = isNow
    tell(isDeaf)
  }
  const follow = () => {
    if (document.documentElement) look()
    else setTimeout(look, PAUSE_MS)
  }
  // Unlike listeners, it outlives that the site opens the document anew.
  new MutationObserver(follow).observe(document, { childList: true })
  for (const type of ['focus', 'blur']) addEventListener(type, follow)
  // Its first text may come long after it has begun.
  follow()
}
