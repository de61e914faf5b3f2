import type { KeyboardEvent, ReactNode } from 'react'
import './word-tabs.css'

export interface WordTab<Tab extends string> {
  tab: Tab
  name: ReactNode
  icon?: ReactNode
  /** For a panel that is labelled by the tab. */
  buttonId?: string
  disabled?: boolean
}

interface WordTabsProps<Tab extends string> {
  label?: string
  tabs: readonly WordTab<Tab>[]
  shown: NoInfer<Tab>
  onShow: (tab: Tab) => void
  /** What else stands on the line. */
  children?: ReactNode
}

/** Tabs inside a panel, whose arrow keys lead from one to the next. */
export function WordTabs<Tab extends string>({ label, tabs, shown, onShow, children }: WordTabsProps<Tab>) {
  return (
    <div className="word-tabs" role="tablist" aria-label={label} onKeyDown={moveAmongTabs}>
      {tabs.map(({ tab, name, icon, buttonId, disabled }) => (
        <button
          key={tab}
          id={buttonId}
          type="button"
          role="tab"
          aria-selected={tab === shown}
          tabIndex={tab === shown ? 0 : -1}
          disabled={disabled}
          onClick={() => onShow(tab)}
        >
          {icon}
          {name}
        </button>
      ))}
      {children}
    </div>
  )
}

function moveAmongTabs({ key, target }: KeyboardEvent): void {
  const { previousElementSibling, nextElementSibling } = target as Element
  const next = { ArrowLeft: previousElementSibling, ArrowRight: nextElementSibling }[key]
  if (!(next instanceof HTMLButtonElement)) return
  next.focus()
  next.click()
}
