/*
 * Ties the address field to its page and to a list of suggestions. The typed text lives in the
 * page's status, not here: null means that nothing is typed and the field shows the page's own
 * address. Typing writes to the page and opens the list. Enter or a choice in the list goes
 * through `goTo`, which closes the list, navigates and hands the keyboard to the page.
 */
import { type FormEvent, type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { withoutLogin } from '../../../../domain/web-address'
import { closeOnEscape } from '../../../kit/dialogs/close-on-escape'
import { useFocusListener } from '../../../kit/keys/use-focus-listener'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AddressText } from '../../../kit/look/address-text'
import type { TabPage } from '../pane/tab-page'
import { SiteInfoButton } from '../site/site-info-button'
import { SuggestionList } from './suggestion-list'
import { typedInput } from './typed-input'
import { useAddressSuggestions } from './use-address-suggestions'
import './address-bar.css'

/** Where the page is, and where it is to go: to an address, or to what a search finds. */
export function AddressBar({ id, page }: { id: string; page: TabPage }) {
  const { t } = useTranslator()
  const listId = useId()
  const form = useRef<HTMLFormElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const url = useStore(page.status, status => status.url)
  const typedAddress = useStore(page.status, status => status.typedAddress)
  const [isFocused, setFocused] = useState(false)
  /** Since the field took the keyboard, or since the list was closed. */
  const [isTyping, setTyping] = useState(false)
  const [selected, setSelected] = useState(0)
  // An emptied field is an empty string, not null, and so stays empty instead of showing the
  // page's address again.
  const text = typedAddress ?? withoutLogin(url)
  const suggestions = useAddressSuggestions(id, text, isFocused && isTyping && typedAddress !== null)
  // The list may shrink while a late entry is selected, so the index is held to its end. Without
  // suggestions it is -1, which finds nothing in `submit`.
  const selectedIndex = Math.min(selected, suggestions.length - 1)

  useFocusListener(field, () => {
    setFocused(true)
    // Chromium may take the keyboard from the field for a moment, and the next letter must not replace the first ones.
    if (page.status.getState().typedAddress === null) field.current?.select()
  })

  // Whoever has turned to the field replaces the address, also when the page moves on before the first letter.
  const untouched = typedAddress === null && text
  // `untouched` is the shown address, or false once something is typed. It therefore changes when
  // the page moves on, and the new address is selected again in place of the old.
  useLayoutEffect(() => {
    if (untouched && document.activeElement === field.current) field.current?.select()
  }, [untouched])

  const goTo = (address: string) => {
    setTyping(false)
    page.navigate(address)
    page.focus()
  }
  const submit = (event: FormEvent) => {
    event.preventDefault()
    // The selected suggestion wins. With no list, the text is read by `typedInput` as an address
    // or a search.
    goTo((suggestions[selectedIndex] ?? typedInput(text)).url)
  }
  const followKey = (press: KeyboardEvent) => {
    // While an input method composes a word, arrows and Escape belong to it.
    if (press.nativeEvent.isComposing) return
    if (suggestions.length === 0) {
      // With the list closed, a first Escape drops the typed text and brings back the page's
      // address, and the next one gives the keyboard to the page. Other keys are left to the
      // field.
      if (press.key !== 'Escape') return
      if (typedAddress === null) page.focus()
      else page.typeAddress(null)
      return
    }
    // Undefined for all other keys, which then do not move the selection.
    const step = { ArrowDown: 1, ArrowUp: -1 }[press.key]
    if (step) {
      press.preventDefault()
      // Goes round at both ends: with 5 suggestions, up from 0 gives (0 - 1 + 5) % 5 = 4. Adding
      // the length keeps the remainder from being negative.
      setSelected((selectedIndex + step + suggestions.length) % suggestions.length)
    }
    closeOnEscape(press, () => setTyping(false))
  }

  return (
    <form ref={form} className="browser-address" onSubmit={submit}>
      <SiteInfoButton id={id} page={page} />
      <input
        ref={field}
        type="text"
        aria-label="URL"
        placeholder={t('browser.toolbar.addressPlaceholder')}
        className={isFocused ? undefined : 'is-masked'}
        autoComplete="off"
        spellCheck={false}
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={suggestions.length > 0}
        aria-controls={suggestions.length > 0 ? listId : undefined}
        aria-activedescendant={suggestions.length > 0 ? `${listId}-${selectedIndex}` : undefined}
        value={text}
        onBlur={() => {
          // Leaving the field closes the list but keeps the typed text, which the page's status
          // holds.
          setFocused(false)
          setTyping(false)
        }}
        onChange={({ target }) => {
          page.typeAddress(target.value)
          setTyping(true)
          // A new text brings new suggestions, so the selection returns to the first.
          setSelected(0)
        }}
        onKeyDown={followKey}
      />
      {!isFocused && (
        <span className="browser-address-display" aria-hidden="true">
          <AddressText value={text} />
        </span>
      )}
      {suggestions.length > 0 && (
        <SuggestionList
          id={listId}
          field={form}
          suggestions={suggestions}
          selectedIndex={selectedIndex}
          onSelect={setSelected}
          onChoose={({ url: address }) => goTo(address)}
        />
      )}
    </form>
  )
}
