/** Who has the keyboard of a window. */
export type KeyboardHolder =
  /** What stands on the canvas. */
  | 'view'
  /** Nobody yet: the view in front gets it as soon as it can take it. */
  | 'coming view'
  /** A field, tree or tab beside the canvas, until the user goes or it does. */
  | 'beside'
  /** What had it has gone without its user's doing. What is still being typed there is meant for nothing else. */
  | 'nobody'

export type KeyboardHappening =
  /** By a tab, a press or a command, and before the view may be there. */
  | 'turned to a view'
  | 'reached a view'
  | 'reached a place beside'
  | 'front changed'
  /** What had it has gone, or has no use for keys. */
  | 'lost'
  | 'closed elsewhere'
  /** A field has gone in the middle of a text. */
  | 'taken away'

export function nextKeyboardHolder(holder: KeyboardHolder, happening: KeyboardHappening): KeyboardHolder {
  switch (happening) {
    case 'turned to a view':
      return 'coming view'
    case 'reached a view':
      return 'view'
    case 'reached a place beside':
      return 'beside'
    case 'front changed':
      return holder === 'view' ? 'coming view' : holder
    case 'lost':
      return holder === 'nobody' ? holder : 'coming view'
    case 'closed elsewhere':
      return holder === 'beside' ? holder : 'nobody'
    case 'taken away':
      return 'nobody'
  }
}
