import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import type { UserInput } from '../../shell/page/site-report'
import type { Off } from '../../shell/subscription'

const MODIFIER_KEYS = [
  'Meta',
  'Control',
  'Alt',
  'Shift',
  'CapsLock',
  'Fn',
  'FnLock',
  'Hyper',
  'Super',
  'OS',
  'AltGraph',
]
/** Paste, cut, undo and redo change the page. Copying and finding do not. */
const EDITING_SHORTCUTS = ['v', 'x', 'z', 'y']
const CONTROL_OR_META = 2 | 4

/** What the user's input means for an agent on the page. */
function classifyHumanInput({ type, key, modifiers }: UserInput): 'take-over' | 'interrupt' | undefined {
  switch (type) {
    case 'mouseDown':
    case 'touchStart':
      return 'take-over'
    case 'mouseWheel':
      return 'interrupt'
    case 'keyDown': {
      if (!key || MODIFIER_KEYS.includes(key)) return undefined
      const isShortcut = (modifiers & CONTROL_OR_META) !== 0
      return isShortcut && !EDITING_SHORTCUTS.includes(key.toLowerCase()) ? undefined : 'take-over'
    }
  }
}

/** Calls when the user takes the page over, and when they only scroll. */
export function observeBrowserHumanInput(
  page: BrowserPage,
  takeOver: () => void,
  interrupt: () => void,
): Off {
  return pageTools(page).userInput(input => {
    const meaning = classifyHumanInput(input)
    if (meaning === 'take-over') takeOver()
    else if (meaning === 'interrupt') interrupt()
  })
}
