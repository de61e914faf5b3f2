/*
 * Shows a dialog with a text field and the items whose label or detail contains what is typed. The
 * filter and the active index are its whole state: the matches are worked out anew on each render,
 * and the index counts within them, not within `items`. Arrow keys, a digit with Ctrl or Cmd, a
 * click and the dialog's submit all end in `choose`, which closes the picker before it runs the
 * item.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react'
import { Dialog } from '../dialogs/dialog'
import { controlShortcutLabel } from '../keys/shortcut-label'
import { useTranslator } from '../localization/use-translator'
import { classNames } from '../look/class-names'
import './quick-picker.css'

interface QuickPickerItem {
  id: string
  label: string
  detail: string
  /** Called when the picker has closed. */
  onSelect: () => void
}

interface QuickPickerProps {
  title: string
  placeholder: string
  items: readonly QuickPickerItem[]
  onClose: () => void
}

const LIST_ID = 'quick-picker-list'

/** A list that is narrowed down by typing. The keyboard stays in the field. */
export function QuickPicker({ title, placeholder, items, onClose }: QuickPickerProps) {
  const { t } = useTranslator()
  const [filter, setFilter] = useState('')
  const [activeIndex, setActiveIndex] = useState(0)
  const list = useRef<HTMLDivElement>(null)
  const matches = matchingItems(items, filter)

  useLayoutEffect(() => {
    // The matches are drawn as the list's first children and in the same order, so the index finds
    // its button. With 'nearest' the list does not move when the row is already in view.
    list.current?.children[activeIndex]?.scrollIntoView({ block: 'nearest' })
  }, [activeIndex])

  const choose = (item: QuickPickerItem | undefined) => {
    // Submitting without matches, or a digit beyond the last match, ends here and leaves the
    // picker open.
    if (!item) return
    onClose()
    item.onSelect()
  }
  const followKeys = (press: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[press.key]
    // `code` names the physical key, so this also works on layouts where the number row gives
    // digits with Shift alone.
    const digit = (press.metaKey || press.ctrlKey) && /^Digit([1-9])$/.exec(press.code)?.[1]
    if (!step && !digit) return
    press.preventDefault()
    if (digit) choose(matches[Number(digit) - 1])
    else if (step && matches.length > 0) {
      // Adding the length keeps the remainder from being negative: with 5 matches, going up from 0
      // gives (0 - 1 + 5) % 5 = 4.
      setActiveIndex((activeIndex + step + matches.length) % matches.length)
    }
  }

  return (
    <Dialog
      title={title}
      onClose={onClose}
      closesOnOutsidePress
      onSubmit={() => choose(matches[activeIndex])}
    >
      <input
        type="text"
        className="quick-picker-filter"
        role="combobox"
        aria-label={placeholder}
        aria-controls={LIST_ID}
        aria-expanded={matches.length > 0}
        aria-activedescendant={matches[activeIndex] && optionId(matches[activeIndex])}
        placeholder={placeholder}
        value={filter}
        onChange={event => {
          setFilter(event.target.value)
          // The old index could lie beyond the end of a shorter list, and then no row would be
          // active.
          setActiveIndex(0)
        }}
        onKeyDown={followKeys}
        // A press beside the matches would take it away.
        onBlur={({ target }) => target.focus()}
      />
      <div ref={list} id={LIST_ID} className="quick-picker-list" role="listbox" aria-label={title}>
        {matches.map((item, index) => (
          <button
            key={item.id}
            id={optionId(item)}
            type="button"
            className={classNames('row', { 'is-active': index === activeIndex })}
            role="option"
            aria-selected={index === activeIndex}
            tabIndex={-1}
            onPointerMove={() => setActiveIndex(index)}
            onClick={() => choose(item)}
          >
            <span>{item.label}</span>
            <small>{item.detail}</small>
            {index < 9 && <kbd>{controlShortcutLabel(`Meta+${index + 1}`)}</kbd>}
          </button>
        ))}
        {matches.length === 0 && <p>{t('app.pickers.noMatches')}</p>}
      </div>
    </Dialog>
  )
}

function optionId({ id }: QuickPickerItem): string {
  return `quick-picker-${id}`
}

function matchingItems(items: readonly QuickPickerItem[], filter: string): readonly QuickPickerItem[] {
  // When nothing or just spaces are typed, all items match, in the order they were given.
  const wanted = filter.trim().toLocaleLowerCase()
  return items.filter(({ label, detail }) =>
    [label, detail].some(text => text.toLocaleLowerCase().includes(wanted)),
  )
}
