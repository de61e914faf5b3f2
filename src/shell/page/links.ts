/** The link that a click would follow. */
export function clickedLink(event: Event): HTMLAnchorElement | undefined {
  const link = event.composedPath().find(element => element instanceof HTMLAnchorElement)
  return link?.href && !link.download ? link : undefined
}
