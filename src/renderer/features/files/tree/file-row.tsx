/*
 * Draws the lines of the file tree, both for existing entries and for one whose name is still
 * being typed. `FileRow` is told by its props whether it is selected, focused or cut, and reads
 * the rest, such as open folders, running listings and the drop target, from the stores. A line
 * takes its vertical place from its number alone. Clicks, presses and drags are handed on with the
 * entry or its path, and the row keeps no state of its own.
 */
import { ChevronDown, ChevronRight, Link, LoaderCircle } from 'lucide-react'
import { type CSSProperties, type MouseEvent, memo } from 'react'
import type { ExplorerRow } from '../../../../domain/files/file-tree'
import { childFilePath } from '../../../../domain/files/paths'
import { withTarget } from '../../../../domain/files/shown-name'
import { FileIcon } from '../../../kit/files/file-icon'
import { FolderIcon } from '../../../kit/files/folder-icon'
import { PathText } from '../../../kit/files/path-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { useShell } from '../../../model/state/shell-store'
import { activeDocumentPath } from '../../documents/documents-store'
import { pressRow, startRowDrag } from '../actions/drag-entries'
import { isSearch } from '../explorer/explorer-rows'
import { explorer, isChangingFiles } from '../explorer/explorer-store'
import { toggleFolder } from '../explorer/reveal'
import { InlineNameField } from './inline-name-field'
import { clickRow } from './row-actions'

interface FileRowProps {
  row: ExplorerRow
  /** Its place among all lines of the tree. */
  line: number
  /**
   * Handed in as plain booleans so that `memo` can skip the rows whose flags stay the same when
   * the selection or focus moves. `row` is compared by identity, so a rebuilt row object draws its
   * line again.
   */
  isSelected: boolean
  isFocused: boolean
  isCut: boolean
}

export const FileRow = memo(function FileRow({ row, line, isSelected, isFocused, isCut }: FileRowProps) {
  const { t } = useTranslator()
  const { entry, depth, position, siblings } = row
  const { path, name, isDirectory, isSymlink, symlinkTarget } = entry
  // Like the selectors below, this one narrows the store to an answer about this path, so changes
  // to other entries leave its result the same. For a file it is false.
  const isOpen = explorer.use(({ location }) => isDirectory && location.expanded.has(path))
  const isInFront = useShell(state => activeDocumentPath(state) === path)
  const isLoading = explorer.use(({ listingRequests }) => listingRequests.has(path))
  const isDropTarget = explorer.use(({ dropTarget }) => dropTarget === path)
  const isBusy = explorer.use(isChangingFiles)
  // Only a rename of this very path puts the name field into this row. A creation is drawn by
  // `NewEntryRow`.
  const edit = explorer.use(({ nameEdit }) =>
    nameEdit?.kind === 'rename' && nameEdit.path === path ? nameEdit : null,
  )
  // A search result shows its path from the explorer's folder on, since its name alone would not
  // tell where it lies. If the prefix for `/home/w` is `/home/w/`, its 8 characters are cut and
  // `/home/w/src/a.ts` shows as `src/a.ts`.
  const shownPath = explorer.use(state =>
    isSearch(state) ? path.slice(childFilePath(state.location.path, '').length) : name,
  )
  const Chevron = isOpen ? ChevronDown : ChevronRight
  const disclose = (click: MouseEvent) => {
    // Otherwise the click would go on to the row and run `clickRow` as well.
    click.stopPropagation()
    toggleFolder(path)
  }

  // ARIA levels count from one, so depth 0 becomes level 1. `aria-expanded` is left out for files,
  // which would otherwise be announced as closed folders. A row cannot be dragged while its name
  // is edited or files are being changed, and only the primary button reaches `pressRow`.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the tree has the keyboard
    <div
      id={rowId(line)}
      className={classNames('row file-row', {
        'is-active': isSelected,
        'is-focused': isFocused,
        'is-open': isInFront,
        'is-drop-target': isDropTarget,
        'is-cut': isCut,
        'is-editing': edit !== null,
      })}
      style={placeOf(line, depth)}
      role="treeitem"
      aria-label={shownPath}
      aria-level={depth + 1}
      aria-posinset={position}
      aria-setsize={siblings}
      aria-selected={isSelected}
      aria-expanded={isDirectory ? isOpen : undefined}
      title={isSymlink ? t('files.explorer.symlinkTitle', { path: withTarget(path, symlinkTarget) }) : path}
      data-file-path={path}
      draggable={!isBusy && !edit}
      onClick={click => clickRow(entry, click)}
      onPointerDown={({ button }) => button === 0 && pressRow(path)}
      onDragStart={drag => startRowDrag(path, drag)}
    >
      <span className="file-row-disclosure">{isDirectory && <Chevron onClick={disclose} />}</span>
      {isDirectory ? <FolderIcon isOpen={isOpen} /> : <FileIcon name={name} />}
      {edit ? <InlineNameField edit={edit} isDirectory={isDirectory} /> : <PathText path={shownPath} />}
      {isSymlink && <Link className="file-row-mark" />}
      {isLoading && (
        <span className="appears-late">
          <LoaderCircle className="file-row-mark spinner" />
        </span>
      )}
    </div>
  )
})

/** Stands where the entry whose name is being typed will be. */
export function NewEntryRow({ line, depth }: { line: number; depth: number }) {
  // Each kind but `create-directory` is drawn as a file, so this row belongs in the tree only
  // during a creation. The file icon is given the name typed so far.
  const edit = explorer.use(({ nameEdit }) => nameEdit)
  if (!edit) return null
  const isDirectory = edit.kind === 'create-directory'

  return (
    // biome-ignore lint/a11y/useFocusableInteractive: its field has the keyboard
    <div className="row file-row is-editing" role="treeitem" style={placeOf(line, depth)}>
      <span className="file-row-disclosure" />
      {isDirectory ? <FolderIcon /> : <FileIcon name={edit.value} />}
      <InlineNameField edit={edit} isDirectory={isDirectory} />
    </div>
  )
}

export function rowId(line: number): string {
  return `explorer-row-${line}`
}

function placeOf(line: number, depth: number): CSSProperties {
  return { top: `calc(${line} * var(--row))`, '--depth': depth }
}
