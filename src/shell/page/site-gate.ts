/** What a site can wish that reaches beyond its own pane. */
export type SiteErrand = 'popup' | 'question' | 'download' | CoveringErrand

/** What is shown over the whole window. */
export type CoveringErrand = 'print' | 'security-key' | 'files' | 'program'

/** Where a site stands when it wishes something. Only its own user changes that. */
export interface SiteStanding {
  /** In its pane, before the user's eyes. */
  isShown: boolean
  /** The user's own, and not one that is lent to an agent. */
  keyboard: KeyboardPlace
  press: SitePress
}

/** It is nowhere for a moment while it moves to a site that comes in front. */
export type KeyboardPlace = 'here' | 'nowhere' | 'elsewhere'

/**
 * Whether somebody has pressed something in the site since its last errand of this kind. Only the user's press is fresh,
 * and only for a moment.
 */
export type SitePress = 'fresh' | 'earlier' | 'none'

/** In front of what the user does, behind it, or not at all. */
export type Passage = 'front' | 'behind' | 'refused'

/** Everything that a site can cause outside its pane passes here. */
export function passageOf(errand: SiteErrand, { isShown, keyboard, press }: SiteStanding): Passage {
  const isPressed = isShown && keyboard !== 'elsewhere' && press === 'fresh'
  switch (errand) {
    // It stands over the site alone, and only the keyboard can be taken with it.
    case 'question':
      return isShown && keyboard === 'here' ? 'front' : 'behind'
    case 'popup':
      if (isPressed) return 'front'
      return press === 'none' ? 'refused' : 'behind'
    case 'download':
      return press === 'none' ? 'refused' : 'behind'
    case 'print':
    case 'security-key':
    case 'files':
    case 'program':
      return isPressed ? 'front' : 'refused'
  }
}
