/*
 * Shows the popup below the location bar: either the folded segments of the trail, or the
 * workspaces, parent and subfolders around one folder with a way to type a path. Choosing a place
 * closes the popup and browses there. A typed path is looked up first, since it may be a file,
 * which is opened as a document, or a folder, which gets the keyboard's focus in the tree. The
 * popup's own opening and closing go through `locationPopup` in the explorer's store.
 */
import { ArrowRight, CornerLeftUp, TextCursorInput } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useEffect, useRef, useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { FileEntry } from '../../../../domain/files/file-records'
import { parentFolderPath } from '../../../../domain/files/paths'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import type { Workspace } from '../../../../domain/workspaces/snapshot'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { FolderIcon } from '../../../kit/files/folder-icon'
import { PathText } from '../../../kit/files/path-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AnchoredPopover } from '../../../kit/popups/anchored-popover'
import { moveInMenu } from '../../../kit/popups/move-in-menu'
import { watchPresses } from '../../../model/selection/leaf-keyboard'
import { useShell } from '../../../model/state/shell-store'
import { openChosenDocument } from '../../documents/open-document'
import { explorer, type LocationPopupRequest } from '../explorer/explorer-store'
import { goToTypedPath } from '../explorer/reveal'
import { browseTo, focusTree } from '../tree/tree-focus'

/**
 * One shared array for the time without a snapshot. A new one at each call would look like a
 * change to the store's readers, and the location bar would build and measure its trail anew.
 */
const NO_WORKSPACES: readonly Workspace[] = []

/** The places that one step leads to from a segment of the trail. */
export function LocationPopup({ request, anchor }: { request: LocationPopupRequest; anchor: DOMRect }) {
  const { t } = useTranslator()
  const content = useRef<HTMLDivElement>(null)

  useEffect(() => {
    const element = content.current!
    // The field goes first if the popup opens for typing. Otherwise the first place gets the
    // focus, so that the arrow keys work at once.
    const first = element.querySelector('input') ?? element.querySelector('button')
    first?.focus()
    // The anchor is a rectangle measured when the bar was drawn, and it no longer fits after a
    // resize.
    addEventListener('resize', close)
    return () => removeEventListener('resize', close)
  }, [])

  return (
    <AnchoredPopover
      anchor={anchor}
      width={320}
      label={t('files.location.picker')}
      className="location-popup"
      onClose={close}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of its buttons */}
      <div ref={content} onKeyDown={followKeys}>
        {request.kind === 'hidden' ? (
          request.segments.map(({ name, path }) => (
            <Place key={path} path={path} icon={<FolderIcon />} text={name} />
          ))
        ) : (
          <Surroundings path={request.path} startsTyping={request.kind === 'typed-path'} />
        )}
      </div>
    </AnchoredPopover>
  )
}

export function useWorkspaces(): readonly Workspace[] {
  return useShell(({ snapshot }) => snapshot?.workspaces ?? NO_WORKSPACES)
}

function Surroundings({ path, startsTyping }: { path: string; startsTyping: boolean }) {
  const { t } = useTranslator()
  const workspaces = useWorkspaces()
  // Only the first value of `startsTyping` counts. The location bar gives the popup a key made
  // from its request, so another request starts with a fresh state.
  const [isTyping, setTyping] = useState(startsTyping)

  return (
    <>
      <div className="location-places">
        {workspaces.length > 0 && (
          <>
            <h3>{t('files.location.workspaces')}</h3>
            {workspaces.map(({ id, label, rootPath }) => (
              <Place key={id} path={rootPath} icon={<FolderIcon isOpen />} text={label} />
            ))}
            <hr />
          </>
        )}
        <h3 title={path}>
          <PathText path={path} />
        </h3>
        <Place path={path} icon={<ArrowRight />} text={t('files.location.openFolder')} />
        {path !== '/' && (
          <Place
            path={parentFolderPath(path)}
            icon={<CornerLeftUp />}
            text={`.. ${t('files.location.parent')}`}
          />
        )}
        <Subfolders path={path} />
      </div>
      <hr />
      {isTyping ? (
        <PathForm proposal={path} />
      ) : (
        <button type="button" className="row" onClick={() => setTyping(true)}>
          <TextCursorInput />
          {t('files.location.goToPath')}
        </button>
      )}
    </>
  )
}

function Subfolders({ path }: { path: string }) {
  const { t } = useTranslator()
  const [answer, setAnswer] = useState<{ folders: FileEntry[] } | { error: string }>()

  useEffect(() => {
    // Asks the service directly and keeps the answer here, so looking around in the popup leaves
    // the explorer's listings and its error banner alone.
    quilfen.listDirectory(path).then(
      ({ entries }) => setAnswer({ folders: entries.filter(({ isDirectory }) => isDirectory) }),
      failure => setAnswer({ error: shownErrorMessage(failure) }),
    )
  }, [path])

  // No answer yet is told apart from an empty one, so a folder that is still being read is not
  // said to have no subfolders.
  if (!answer) return <p className="empty-note appears-late">{t('files.location.loading')}</p>
  if ('error' in answer)
    return (
      <p className="empty-note" role="alert">
        {answer.error}
      </p>
    )
  if (answer.folders.length === 0) return <p className="empty-note">{t('files.location.noSubfolders')}</p>
  return answer.folders.map(folder => (
    <Place key={folder.path} path={folder.path} icon={<FolderIcon />} text={folder.name} />
  ))
}

function Place({ path, icon, text }: { path: string; icon: ReactNode; text: string }) {
  const choose = () => {
    close()
    browseTo(path)
  }

  return (
    <button type="button" className="row" title={path} onClick={choose}>
      {icon}
      <span>{withUnseenShown(text)}</span>
    </button>
  )
}

/**
 * Takes a path to go to, beginning with the folder that the popup is about.
 */
function PathForm({ proposal }: { proposal: string }) {
  const { t } = useTranslator()
  const field = useInitialFocus<HTMLInputElement>()

  const submit = async (event: SyntheticEvent) => {
    event.preventDefault()
    // Read before closing, which takes the form and its field away.
    const text = field.current!.value
    close()
    // Begun before the lookup, so that the time of waiting is covered when `isAwaited` is asked at
    // the end.
    const isAwaited = watchPresses()
    // Not awaited yet, because `openChosenDocument` takes the promise of a path. `goToTypedPath`
    // shows a failure itself and then gives undefined, so nothing is thrown here for a path that
    // does not exist.
    const found = goToTypedPath(text)
    // A file gives its path. A folder gives undefined, as does a lookup that failed or whose
    // machine is no longer shown.
    await openChosenDocument(found.then(entry => (entry?.isDirectory ? undefined : entry?.path)))
    // The explorer has already gone to the folder by now, so only the focus is left to move.
    if ((await found)?.isDirectory && isAwaited()) focusTree()
  }

  // Focusing selects the proposal only while it is unchanged, so the first key replaces it. Text
  // that the user has begun to edit is not selected again on coming back to the field.
  return (
    <form onSubmit={submit}>
      <input
        ref={field}
        type="text"
        spellCheck={false}
        aria-label={t('files.browser.pathInput')}
        defaultValue={proposal}
        onFocus={({ target }) => target.value === proposal && target.select()}
      />
      <button type="submit" className="primary-button">
        {t('files.browser.go')}
      </button>
    </form>
  )
}

function followKeys(press: KeyboardEvent<HTMLElement>): void {
  // While the form is there, the keys belong to the text field, where arrows move the caret
  // instead of going from place to place.
  if (!press.currentTarget.querySelector('form')) moveInMenu(press)
}

/**
 * Stands outside the component so that adding and removing the resize listener name the same
 * function.
 */
function close(): void {
  explorer.setState({ locationPopup: null })
}
