import { t } from '../../locales/i18n'
import { setWords } from '../../shell/front'

/** The shell draws the dialogs for choosing files, but knows no language. */
export function setShellWords(): void {
  setWords({
    cancel: t('common.actions.cancel'),
    newFolder: t('files.explorer.menu.newFolder'),
    folderName: t('files.explorer.inline.folderPlaceholder'),
    parentFolder: t('files.explorer.parent'),
    fileName: t('files.explorer.inline.filePlaceholder'),
    replace: t('files.explorer.conflict.replace'),
    replaceQuestion: t('main.dialogs.choosePath.replaceQuestion'),
  })
}
