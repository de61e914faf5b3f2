/** The tab whose site has had the keyboard last. */
let lastId: string | undefined

export function siteGotKeyboard(id: string): void {
  lastId = id
}

export function isKeyboardInSite(id: string): boolean {
  return id === lastId && isKeyboardOutside()
}

/** Sites stand beside the body of the page. */
export function isKeyboardOutside(): boolean {
  return !document.body.contains(document.activeElement)
}
