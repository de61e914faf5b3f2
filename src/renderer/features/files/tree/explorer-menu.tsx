/*
 * Builds the explorer's context menu from the request that opened it, which holds the position,
 * the chosen paths and the folder that new, pasted or uploaded entries go into. The items come in
 * layers: some are there for any request, `selectionItems` adds those that need at least one path,
 * and `entryItems` those that need exactly one. Items such as rename, paste and delete are
 * disabled while the explorer is changing files. Closing the menu clears the request from the
 * explorer store.
 */
import { t } from '../../../../locales/i18n'
import { controlShortcutLabel } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { ContextMenu, type ContextMenuItem } from '../../../kit/popups/context-menu'
import { isRemoteMachine } from '../../../model/state/selectors'
import { shell, useShell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { downloadEntries, downloadKind } from '../actions/download-entries'
import { copyToFileClipboard, pastableFiles } from '../actions/file-clipboard'
import { startInlineCreate, startInlineRename } from '../actions/inline-name'
import { removeEntries } from '../actions/remove-entries'
import { pasteFileClipboard } from '../actions/transfer-entries'
import { uploadInto } from '../actions/upload-into'
import { shownEntry } from '../explorer/explorer-rows'
import {
  changeLocation,
  type ExplorerMenuRequest,
  explorer,
  isChangingFiles,
} from '../explorer/explorer-store'
import { openSearch } from './file-search-box'

export function ExplorerMenu({
  request,
  onRefresh,
}: {
  request: ExplorerMenuRequest
  onRefresh: () => void
}) {
  const { t } = useTranslator()
  const { x, y, fromKeyboard, paths, directory } = request
  const isBusy = explorer.use(isChangingFiles)
  const isRefreshing = explorer.use(({ refreshing }) => refreshing)
  // On a remote machine the upload item is added and begins the group that the collapse item
  // begins otherwise, so exactly one of the two carries `beginsGroup`.
  const isRemote = useShell(isRemoteMachine)

  const items: ContextMenuItem[] = [
    { label: t('files.explorer.menu.search'), keyCap: controlShortcutLabel('Meta+F'), run: openSearch },
    {
      label: t('common.actions.refresh'),
      keyCap: controlShortcutLabel('Meta+R'),
      isDisabled: isRefreshing,
      run: onRefresh,
    },
    {
      label: t('files.explorer.menu.newFile'),
      beginsGroup: true,
      isDisabled: isBusy,
      run: () => startInlineCreate('create-file', directory),
    },
    {
      label: t('files.explorer.menu.newFolder'),
      isDisabled: isBusy,
      run: () => startInlineCreate('create-directory', directory),
    },
    ...(paths.length > 0 ? selectionItems(request, isBusy) : []),
    ...(isRemote
      ? [{ label: t('files.explorer.menu.upload'), beginsGroup: true, run: () => uploadInto(directory) }]
      : []),
    {
      label: t('files.explorer.menu.collapse'),
      beginsGroup: !isRemote,
      // Replaces the whole set of expanded folders, so nested ones do not spring open again when
      // their parent is opened.
      run: () => changeLocation(() => ({ expanded: new Set() })),
    },
    {
      label: t('files.explorer.menu.paste'),
      isDisabled: isBusy || !pastableFiles(),
      run: () => pasteFileClipboard(directory),
    },
  ]

  return (
    <ContextMenu
      label={t('files.explorer.tree')}
      x={x}
      y={y}
      items={items}
      startsAtFirstItem={fromKeyboard}
      onClose={() => explorer.setState({ menu: null })}
    />
  )
}

/**
 * Copy and cut hand the same paths to the file clipboard and differ only in the kind they pass.
 * They stay enabled while files are being changed, unlike moving, copying to a folder and
 * deleting.
 */
function selectionItems({ paths, directory }: ExplorerMenuRequest, isBusy: boolean): ContextMenuItem[] {
  // Moves and copies nothing itself: the request in the store makes the explorer show its
  // destination dialog, with the menu's folder as the proposal.
  const askForFolder = (kind: 'move' | 'copy') =>
    explorer.setState({ destinationRequest: { kind, paths, proposal: directory } })
  // Several paths become one text with a path on each line, so `/a/x` and `/a/y` give two lines.
  const copyPaths = () =>
    quilfen
      .writeClipboardText(paths.join('\n'))
      .catch(failure => showErrorToast(t('files.operations.failure.copy'), failure))

  return [
    { label: t('common.actions.copy'), beginsGroup: true, run: () => copyToFileClipboard(paths, 'copy') },
    { label: t('files.explorer.menu.cut'), run: () => copyToFileClipboard(paths, 'move') },
    { label: t('files.explorer.menu.moveTo'), isDisabled: isBusy, run: () => askForFolder('move') },
    { label: t('files.explorer.menu.copyTo'), isDisabled: isBusy, run: () => askForFolder('copy') },
    { label: t('files.explorer.menu.copyPath'), run: copyPaths },
    ...(paths.length === 1 ? entryItems(paths[0]!, isBusy) : []),
    { label: t(`files.explorer.menu.${downloadKind()}`), run: () => downloadEntries(paths) },
    {
      label: t('common.actions.delete'),
      isDangerous: true,
      isDisabled: isBusy,
      run: () => removeEntries(paths),
    },
  ]
}

function entryItems(path: string, isBusy: boolean): ContextMenuItem[] {
  // Both opening items are made here so that a rejected call is caught and shown in a toast with
  // the words that belong to that item.
  const opening = (where: 'openDefaultApp' | 'openFinder', open: (path: string) => Promise<void>) => ({
    label: t(`files.explorer.menu.${where}`),
    run: () => open(path).catch(failure => showErrorToast(t(`files.explorer.failure.${where}`), failure)),
  })
  // Read straight from the state, because this is a plain function and may not call a hook.
  // `ExplorerMenu` subscribes to the same selector and builds the items anew when the answer
  // changes.
  const isLocal = !isRemoteMachine(shell.getState())
  // What is remote opens as a copy, and only files are copied for that.
  const canOpen = isLocal || !shownEntry(path)?.isDirectory

  // A local entry gets both opening items. On a remote machine a file gets only `openDefaultApp`
  // and a folder neither. A path without a shown entry is treated like a file.
  return [
    {
      label: t('common.actions.rename'),
      beginsGroup: true,
      isDisabled: isBusy,
      run: () => startInlineRename(path),
    },
    ...(canOpen ? [opening('openDefaultApp', quilfen.openPathInDefaultApplication)] : []),
    ...(isLocal ? [opening('openFinder', quilfen.revealPathInFinder)] : []),
  ]
}
