/** What the script in browser pages tells the core. Whoever controls a page for an agent gives way to its user. */
export const HUMAN_SCROLL = 'browser:human-scroll'
export const HUMAN_INPUT = 'browser:human-input'
/** The user has pressed something, so that the page no longer just follows its tab. */
export const USER_ACTION = 'browser:user-action'
