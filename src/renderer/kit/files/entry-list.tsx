/*
 * Lists entries with an icon and a short name each, the whole path being the tooltip.
 */
import { shownName } from '../../../domain/files/shown-name'
import { FileIcon } from './file-icon'
import { FolderIcon } from './folder-icon'
import './entry-list.css'

/** Names the files and folders that a dialog asks about. */
export function EntryList({ entries }: { entries: readonly { path: string; isDirectory: boolean }[] }) {
  // A path is also the key of its row, so it may occur only once in `entries`.
  return (
    <ul className="entry-list">
      {entries.map(({ path, isDirectory }) => (
        <li key={path} title={path}>
          {isDirectory ? <FolderIcon /> : <FileIcon name={path} />}
          <span>{shownName(path)}</span>
        </li>
      ))}
    </ul>
  )
}
