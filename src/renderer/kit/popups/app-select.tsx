/*
 * Stands in for a native select with a button and a list of options in a manual popover. One
 * state, `activeIndex`, tells both whether the list is open and which option is reached, while the
 * chosen value belongs to the caller and changes through `onChange`. Focus stays on the button, so
 * its key handler serves the list as well. Once the list is rendered, layout effects show it,
 * place it and scroll to the active option, in that order.
 */
import { Check, ChevronDown } from 'lucide-react'
import { type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import { selectListPlace } from '../../../domain/popups/select-list-place'
import { closeOnEscape } from '../dialogs/close-on-escape'
import { classNames } from '../look/class-names'
import { toStylePixels } from '../look/style-pixels'
import './app-select.css'

interface AppSelectProps<Value extends string | number> {
  ariaLabel: string
  options: readonly { value: Value; label: string }[]
  value: Value
  onChange: (value: Value) => void
  disabled?: boolean
}

/** A button that shows the chosen option and opens the list of all. The keyboard stays with the button. */
export function AppSelect<Value extends string | number>(props: AppSelectProps<Value>) {
  const { ariaLabel, options, value, onChange, disabled } = props
  const id = useId()
  const trigger = useRef<HTMLButtonElement>(null)
  const list = useRef<HTMLDivElement>(null)
  // `findIndex` gives -1 for a value that is not among the options. The first option then gives
  // the label and is where the list opens.
  const selectedIndex = Math.max(
    0,
    options.findIndex(option => option.value === value),
  )
  const label = String(options[selectedIndex]?.label ?? value)
  /** The option that the keys and the pointer have reached, null while the list is closed. */
  const [activeIndex, setActiveIndex] = useState<number | null>(null)
  const isOpen = activeIndex !== null
  const open = () => setActiveIndex(selectedIndex)
  // Losing focus closes the list too. The list prevents the default of a mouse press inside it, so
  // that pressing an option does not take the focus and remove the list before the click arrives.
  const close = () => setActiveIndex(null)

  // A popover has no layout until it is shown, and scrolling to an option needs one, so this
  // effect has to stand before the one that scrolls.
  useLayoutEffect(() => {
    if (isOpen) list.current?.showPopover()
  }, [isOpen])
  // Without a dependency list this runs after each render, so an open list is placed again
  // whenever the component is drawn.
  useLayoutEffect(() => {
    if (trigger.current && list.current) placeList(trigger.current, list.current)
  })
  useLayoutEffect(() => {
    if (activeIndex !== null) list.current?.children[activeIndex]?.scrollIntoView({ block: 'nearest' })
  }, [activeIndex])

  const choose = (index: number) => {
    close()
    const option = options[index]
    if (option) onChange(option.value)
  }
  const followKeys = (press: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[press.key]
    if (step) {
      press.preventDefault()
      // The first arrow key opens a closed list at the selected option without moving. In an open
      // one the index wraps around: with 4 options, going down from 3 gives (3 + 1 + 4) % 4 = 0.
      setActiveIndex(isOpen ? (activeIndex + step + options.length) % options.length : selectedIndex)
    } else if (isOpen && (press.key === 'Enter' || press.key === ' ')) {
      // Otherwise the browser would also turn the key into a click on the button, which could open
      // the list again after the choice.
      press.preventDefault()
      choose(activeIndex)
    } else if (isOpen) {
      closeOnEscape(press, close)
    }
  }

  return (
    <>
      <button
        ref={trigger}
        type="button"
        className={classNames('app-select-trigger', { 'is-open': isOpen })}
        role="combobox"
        aria-label={ariaLabel}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        aria-controls={id}
        aria-activedescendant={isOpen ? `${id}-${activeIndex}` : undefined}
        disabled={disabled}
        onClick={isOpen ? close : open}
        onKeyDown={followKeys}
        // Whatever else is pressed takes the keyboard, and so does another window.
        onBlur={close}
      >
        <span title={label}>{label}</span>
        <ChevronDown />
      </button>
      {isOpen && (
        <div
          ref={list}
          id={id}
          popover="manual"
          className="menu app-select-menu"
          role="listbox"
          aria-label={ariaLabel}
          onMouseDown={press => press.preventDefault()}
        >
          {options.map((option, index) => (
            <button
              key={option.value}
              id={`${id}-${index}`}
              type="button"
              className={classNames('row', {
                'is-active': index === activeIndex,
                'is-selected': option.value === value,
              })}
              role="option"
              aria-selected={option.value === value}
              tabIndex={-1}
              onPointerMove={() => setActiveIndex(index)}
              onClick={() => choose(index)}
            >
              {option.value === value && <Check />}
              {option.label}
            </button>
          ))}
        </div>
      )}
    </>
  )
}

function placeList(trigger: HTMLElement, list: HTMLElement): void {
  const { left, top, bottom, width } = trigger.getBoundingClientRect()
  const place = selectListPlace(
    {
      left: toStylePixels(left),
      top: toStylePixels(top),
      bottom: toStylePixels(bottom),
      width: toStylePixels(width),
    },
    { width: toStylePixels(innerWidth), height: toStylePixels(innerHeight) },
  )
  // The names in the computed place serve directly as style properties, so a new name there is
  // written to the list as well.
  for (const [property, pixels] of Object.entries(place)) {
    list.style[property as keyof typeof place] = `${pixels}px`
  }
}
