/** A page without contents, for dialogs in windows of their own. */
export const DIALOG_PAGE = 'shell-dialog'
