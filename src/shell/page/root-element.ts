/** The document's root. The first script runs before the parser has made it. */
export const rootElement = new Promise<HTMLElement>(resolve => {
  const observer = new MutationObserver(() => {
    if (!document.documentElement) return
    observer.disconnect()
    resolve(document.documentElement)
  })
  observer.observe(document, { childList: true })
})
