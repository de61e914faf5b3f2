/** Screen readers call the panel what its page is called. Its window keeps the name that Chromium gives it. */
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
