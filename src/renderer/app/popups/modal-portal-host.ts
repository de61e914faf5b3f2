/**
 * Where in the document a popup belongs. A modal dialog covers everything outside itself, so what is opened from
 * within one has to stand in it.
 */
export function modalPortalHost(anchor: Element | null): Element {
  return anchor?.closest('dialog') ?? document.body
}
