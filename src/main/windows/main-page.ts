/**
 * The page that `openMainWindow` hands to `openWindow` as its `file`.
 */
export const MAIN_PAGE = 'app/index.html'
