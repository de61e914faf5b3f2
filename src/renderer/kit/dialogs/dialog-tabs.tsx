/*
 * Renders a vertical tab list whose owner keeps the state: `shown` names the active tab and
 * `onShow` asks for another. Only the shown tab can be reached with Tab; the arrow keys move among
 * the rest.
 */
import type { KeyboardEvent, ReactNode } from 'react'
import { classNames } from '../look/class-names'
import { useInitialFocus } from './use-initial-focus'
import './dialog-tabs.css'

interface DialogTabsProps<Tab extends string> {
  label: string
  tabs: readonly { tab: Tab; name: string; icon?: ReactNode }[]
  shown: Tab
  onShow: (tab: Tab) => void
}

/** The column of tabs in a dialog, whose arrow keys lead from one to the next. What the shown one holds comes after it. */
export function DialogTabs<Tab extends string>({ label, tabs, shown, onShow }: DialogTabsProps<Tab>) {
  const shownButton = useInitialFocus<HTMLButtonElement>()
  const followKeys = (press: KeyboardEvent) => {
    // Other keys give undefined and go on to the browser and the dialog.
    const step = { ArrowDown: 1, ArrowUp: -1 }[press.key]
    if (!step) return
    press.preventDefault()
    // Adding the length keeps the index from going negative. With three tabs, up from the first
    // gives (0 - 1 + 3) % 3 = 2, the last.
    const index = (tabs.findIndex(({ tab }) => tab === shown) + step + tabs.length) % tabs.length
    onShow(tabs[index]!.tab)
    // Counts on the list holding one button per tab, in the same order, so an icon must not
    // contain a button.
    press.currentTarget.querySelectorAll('button')[index]!.focus()
  }

  return (
    <div
      className="dialog-tabs"
      role="tablist"
      aria-label={label}
      aria-orientation="vertical"
      onKeyDown={followKeys}
    >
      {tabs.map(({ tab, name, icon }) => (
        <button
          key={tab}
          ref={tab === shown ? shownButton : null}
          type="button"
          className={classNames('row', { 'is-active': tab === shown })}
          role="tab"
          aria-selected={tab === shown}
          tabIndex={tab === shown ? 0 : -1}
          onClick={() => onShow(tab)}
        >
          {icon}
          {name}
        </button>
      ))}
    </div>
  )
}
