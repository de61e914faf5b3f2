/** The user has pressed something, so that the page no longer just follows its tab. */
export const USER_ACTION = 'browser:user-action'
/** The user, or the site itself, has loaded the page anew. */
export const RELOADED = 'browser:reloaded'
/** The part of the document that is in view, and the card that shows it. Its heading is a preset. */
export const ZOOM_OVERVIEW = 'browser:zoom-overview'
export const ZOOM_OVERVIEW_LABEL = 'browser:zoom-overview-label'
/** What the page cannot use of the wheel, and what it shows of a swipe in return. */
export const NAVIGATION_WHEEL = 'browser:navigation-wheel'
export const NAVIGATION_GESTURE_STATE = 'browser:navigation-gesture-state'
