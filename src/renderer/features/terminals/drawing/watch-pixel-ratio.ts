/** Calls back whenever the window has come to a screen with other pixels, until the returned function is called. */
export function watchPixelRatio(onChange: () => void): () => void {
  let stop = () => {}
  const watch = () => {
    const query = matchMedia(`(resolution: ${devicePixelRatio}dppx)`)
    const follow = () => {
      watch()
      onChange()
    }
    query.addEventListener('change', follow, { once: true })
    stop = () => query.removeEventListener('change', follow)
  }
  watch()
  return () => stop()
}
