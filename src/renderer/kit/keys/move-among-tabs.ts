import type { KeyboardEvent } from 'react'

/** For a row of tabs, of which only the shown one can be reached with Tab. */
export function moveAmongTabs({ key, target }: KeyboardEvent): void {
  const { previousElementSibling, nextElementSibling } = target as Element
  const tab = { ArrowLeft: previousElementSibling, ArrowRight: nextElementSibling }[key]
  if (!(tab instanceof HTMLElement)) return
  tab.focus()
  tab.click()
}
