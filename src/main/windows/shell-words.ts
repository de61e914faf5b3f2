/*
 * Translates the words that the shell needs for what it draws itself and hands them over together,
 * along with the language they are in.
 */
import { i18n, t } from '../../locales/i18n'
import { setWords } from '../../shell/front'

/** The shell draws the dialogs for choosing files, but knows no language. */
export function setShellWords(): void {
  // Each `t` is evaluated at this call, so after a change of language the shell keeps the old
  // words until this runs again.
  setWords({
    language: i18n.language,
    cancel: t('common.actions.cancel'),
    newFolder: t('files.explorer.menu.newFolder'),
    folderName: t('files.explorer.inline.folderPlaceholder'),
    parentFolder: t('files.explorer.parent'),
    fileName: t('files.explorer.inline.filePlaceholder'),
    path: t('files.browser.pathInput'),
    ok: t('common.actions.ok'),
    username: t('settings.server.username'),
    password: t('settings.server.password'),
    moreDownloads: t('browser.permissions.moreDownloads'),
    programs: t('browser.permissions.programs'),
    sendAgain: t('browser.permissions.sendAgain'),
    upload: t('main.dialogs.uploadToRemote.button'),
    replace: t('files.explorer.conflict.replace'),
    replaceQuestion: t('main.dialogs.choosePath.replaceQuestion'),
  })
}
