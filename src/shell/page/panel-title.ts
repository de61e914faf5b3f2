/** The panel is called what its page is called, for window managers and screen readers. */
export function namePanel(): void {
  addEventListener('load', () => {
    const title = document.querySelector('title')
    if (!title) return
    const copy = () => {
      parent.document.title = document.title
    }
    copy()
    new MutationObserver(copy).observe(title, { childList: true })
  })
}
