/*
 * Draws the address suggestions as a listbox in a manual popover, laid out in window coordinates
 * right under the address field. It keeps no state of its own: the caller hands in the rows and
 * the selected index, hears of pointer moves through onSelect and of clicks through onChoose, and
 * passes the changed index back. Focus stays in the field, so rows leave the tab order and carry
 * ids made of the list's id and their index.
 */
import { Globe, History, Search } from 'lucide-react'
import { type ComponentType, type RefObject, useLayoutEffect, useRef } from 'react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AddressText } from '../../../kit/look/address-text'
import { classNames } from '../../../kit/look/class-names'
import { toStylePixels } from '../../../kit/look/style-pixels'
import type { AddressSuggestion } from './address-suggestions'

const ICONS: Record<AddressSuggestion['kind'], ComponentType> = {
  search: Search,
  history: History,
  url: Globe,
}

/** In pixels of the window. */
const BELOW_FIELD = 4

interface SuggestionListProps {
  id: string
  field: RefObject<HTMLElement | null>
  suggestions: readonly AddressSuggestion[]
  selectedIndex: number
  onSelect: (index: number) => void
  onChoose: (suggestion: AddressSuggestion) => void
}

/** Lies over the page, as wide as the address bar, which keeps the keyboard. */
export function SuggestionList(props: SuggestionListProps) {
  const { id, field, suggestions, selectedIndex, onSelect, onChoose } = props
  const { t } = useTranslator()
  const list = useRef<HTMLDivElement>(null)

  // A layout effect runs before the browser paints, so the list is not seen in a wrong place
  // first.
  useLayoutEffect(() => {
    // A popover lies in the top layer, outside the field's layout, so its place is computed from
    // the field's rectangle: a bottom edge at 40 puts the list at 44, before the conversion to
    // style pixels.
    const place = () => {
      const { left, bottom, width } = field.current!.getBoundingClientRect()
      const { style } = list.current!
      style.left = `${toStylePixels(left)}px`
      style.top = `${toStylePixels(bottom + BELOW_FIELD)}px`
      style.width = `${toStylePixels(width)}px`
    }
    list.current?.showPopover()
    place()
    addEventListener('resize', place)
    return () => removeEventListener('resize', place)
  }, [field])

  // An index without a row, such as -1 or one past the end, scrolls nothing, and 'nearest' leaves
  // the list still when the row is already in view.
  useLayoutEffect(() => {
    list.current?.children[selectedIndex]?.scrollIntoView({ block: 'nearest' })
  }, [selectedIndex])

  // Preventing the default of a mouse press keeps focus from moving to the pressed row, while its
  // click still arrives.
  return (
    <div
      ref={list}
      id={id}
      popover="manual"
      className="menu browser-omnibox"
      role="listbox"
      aria-label={t('browser.toolbar.addressSuggestions')}
      onMouseDown={press => press.preventDefault()}
    >
      {suggestions.map((suggestion, index) => {
        const Icon = ICONS[suggestion.kind]
        return (
          <button
            key={suggestion.url}
            id={`${id}-${index}`}
            type="button"
            className={classNames('row browser-omnibox-item', { 'is-active': index === selectedIndex })}
            role="option"
            aria-selected={index === selectedIndex}
            tabIndex={-1}
            onPointerMove={() => onSelect(index)}
            onClick={() => onChoose(suggestion)}
          >
            <Icon />
            <strong>{suggestion.label}</strong>
            <small>
              {suggestion.kind === 'history' ? <AddressText value={suggestion.detail} /> : suggestion.detail}
            </small>
          </button>
        )
      })}
    </div>
  )
}
