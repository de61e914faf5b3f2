/*
 * Draws the state of one FolderBrowsing and hands it what the user does. Clicks, typed text and
 * keys call its methods, these write to its store, and useStore draws the component again from
 * there, so no folder, text or error is kept in here. The rows are worked out anew from that state
 * by folderRows on each drawing. Focus is meant to stay in the path field: the active row is only
 * an index in the store, which the field announces through aria-activedescendant and the arrow
 * keys move.
 */
import { ChevronRight, CornerLeftUp, Folder, FolderPlus, House } from 'lucide-react'
import { type KeyboardEvent, useEffect, useId, useRef } from 'react'
import { useStore } from 'zustand'
import { parentFolderPath } from '../../../domain/files/paths'
import { shownName, withTarget } from '../../../domain/files/shown-name'
import { withUnseenShown } from '../../../domain/prompts/quoted'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { IconButton } from '../../kit/look/icon-button'
import { type FolderBrowsing, folderRows } from './folder-browsing'
import './folder-browser.css'

/** The folders of the shown machine, with a field that filters, completes and goes elsewhere as its user types. */
export function FolderBrowser({ browsing }: { browsing: FolderBrowsing }) {
  const { t } = useTranslator()
  const pathField = useInitialFocus<HTMLInputElement>()
  const list = useRef<HTMLDivElement>(null)
  const listId = useId()
  // The row and the field's aria-activedescendant must build the id in the same way, or the active
  // row is not announced. The row for a new folder uses folders.length as its index, which is 0,
  // since folderRows offers it only when no folder matches.
  const rowId = (index: number) => `${listId}-${index}`
  const state = useStore(browsing.store)
  const { listing, text, activeIndex, phase, error } = state
  // Both are empty before the first answer and while a folder loads, so old rows cannot be chosen
  // then. While a folder is being created they stay, which is why the row for it has a disabled
  // state of its own.
  const { folders, newFolder } = folderRows(state)
  const hasRows = folders.length > 0 || newFolder !== null
  const isBusy = phase !== 'ready'
  // Tells the two reasons for an empty list apart: there are subfolders but the text matches none,
  // or there are none at all. A folder that holds only files counts as empty here.
  const hasSubfolders = listing?.entries.some(({ isDirectory }) => isDirectory) ?? false
  const emptyText = hasSubfolders ? t('files.browser.noMatches') : t('files.explorer.empty')

  useEffect(() => {
    // Counts on the rows being the first children of the list, in the order of folderRows; the
    // loading and empty texts come after them. Anything put before the rows would shift the index.
    // With 'nearest' a row that is already in view does not move.
    if (activeIndex !== null) list.current?.children[activeIndex]?.scrollIntoView({ block: 'nearest' })
  }, [activeIndex])

  return (
    <div className="folder-browser">
      <div className="folder-browser-place">
        <IconButton
          label={t('files.explorer.parent')}
          disabled={!listing || listing.path === '/'}
          onClick={() => listing && browsing.open(parentFolderPath(listing.path))}
        >
          <CornerLeftUp />
        </IconButton>
        <IconButton label={t('files.browser.homeDirectory')} onClick={() => browsing.open('')}>
          <House />
        </IconButton>
        <span title={listing?.path}>{listing ? withUnseenShown(listing.path) : t('files.browser.home')}</span>
      </div>
      <div className="folder-browser-path">
        <input
          ref={pathField}
          type="text"
          role="combobox"
          spellCheck={false}
          autoComplete="off"
          aria-label={t('files.browser.pathInput')}
          aria-autocomplete="list"
          aria-expanded={hasRows}
          aria-controls={listId}
          aria-activedescendant={activeIndex === null ? undefined : rowId(activeIndex)}
          value={text}
          onChange={event => browsing.type(event.target.value)}
          onKeyDown={press => followKeys(press, browsing)}
        />
        <button
          type="button"
          className="button"
          aria-label={t('files.browser.goToPath')}
          disabled={text.trim() === ''}
          onClick={() => browsing.submit()}
        >
          {t('files.browser.go')}
        </button>
      </div>
      <div className="folder-browser-content">
        {error && (
          <p className="folder-browser-error" role="alert">
            {error}
          </p>
        )}
        <div
          ref={list}
          id={listId}
          className="folder-browser-list"
          role="listbox"
          aria-label={t('files.browser.directories')}
          aria-busy={isBusy}
          // The path field keeps the keyboard.
          onMouseDown={press => press.preventDefault()}
        >
          {folders.map(({ path, isSymlink, symlinkTarget }, index) => (
            <button
              key={path}
              id={rowId(index)}
              type="button"
              role="option"
              aria-selected={index === activeIndex}
              tabIndex={-1}
              className={classNames('row', { 'is-active': index === activeIndex })}
              title={
                isSymlink ? t('files.explorer.symlinkTitle', { path: withTarget(path, symlinkTarget) }) : path
              }
              onClick={() => browsing.open(path)}
            >
              <Folder />
              <span>{shownName(path)}</span>
              <ChevronRight />
            </button>
          ))}
          {newFolder && (
            <button
              id={rowId(folders.length)}
              type="button"
              role="option"
              aria-selected={folders.length === activeIndex}
              tabIndex={-1}
              className={classNames('row directory-create-option', {
                'is-active': folders.length === activeIndex,
              })}
              disabled={phase === 'creating'}
              onClick={() => browsing.create(newFolder)}
            >
              <FolderPlus />
              <b>{newFolder.name}</b>
              {phase === 'creating' ? t('files.browser.creatingFolder') : t('files.browser.makeFolder')}
            </button>
          )}
          {phase === 'loading' && <p className="appears-late">{t('common.states.loading')}</p>}
          {phase === 'ready' && !hasRows && !error && <p>{emptyText}</p>}
        </div>
      </div>
    </div>
  )
}

/**
 * Turns keys in the path field into steps of the browsing. Keys that are not handled here keep
 * what they do in a text field.
 */
function followKeys(press: KeyboardEvent, browsing: FolderBrowsing): void {
  // While an input method composes a character, Enter and the arrows belong to its own list of
  // candidates.
  if (press.nativeEvent.isComposing) return
  if (press.key === 'ArrowDown' || press.key === 'ArrowUp') {
    // Otherwise the caret would jump to the start or the end of the text.
    press.preventDefault()
    // The step wraps around. With three rows and none active, ArrowUp gives (0 - 1 + 3) % 3 = 2,
    // the last row, and ArrowDown on row 2 gives (2 + 1 + 3) % 3 = 0.
    browsing.moveActiveRow(press.key === 'ArrowDown' ? 1 : -1)
  }
  // complete() changes the text, so it has to come last, after the key is known to be Tab without
  // Shift. When it returns false there was nothing to write, and Tab moves the focus on as usual.
  if (press.key === 'Tab' && !press.shiftKey && browsing.complete()) press.preventDefault()
  // Not left to the form: with Command this key creates the workspace, and alone it goes on in here.
  if (press.key === 'Enter' && !press.metaKey && !press.ctrlKey) {
    press.preventDefault()
    // The promise can be dropped, because a folder that cannot be listed ends up as the error in
    // the store and not as a rejection.
    void browsing.submit()
  }
}
