import { element } from './element'

/** Where a screen reader hears of what has no focus. It stands there before there is anything to say. */
export const spoken = element('p', { className: 'only-spoken', ariaLive: 'polite' })
