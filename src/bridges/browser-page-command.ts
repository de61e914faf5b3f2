/**
 * Runs in the documents of a browser pane, in a world of its own, when an agent looks at the page. It is evaluated once
 * in each document, and called with one command at a time.
 */
import { OTHER_FOCUS, type PageAnswer, type PageCommand } from '../domain/browser-automation/page-command'
import { errorMessage } from '../domain/error-message'
import { hideCursor, paintCursor } from './page-command/agent-cursor'
import { arm, diff, disarm, settle, tellOverview, waitCondition } from './page-command/change-watch'
import { checkState, selectOption } from './page-command/choices'
import { forgetFindings } from './page-command/command-cache'
import { beginDocumentState, connectedElement, resolve } from './page-command/document-state'
import { composedContains, elementAt } from './page-command/element-tests'
import { fill, insert, paste, typeTarget } from './page-command/fields'
import { inspect } from './page-command/inspect'
import { cover, isMasked, look } from './page-command/look'
import { collect } from './page-command/observe'
import { removeOverlay } from './page-command/overlay'
import { learnPasswords } from './page-command/password-fields'
import { point } from './page-command/point'
import { pressTarget, requireSame } from './page-command/press-target'
import { inspectRegion, moveView, resolveTargets, reviewView } from './page-command/review'
import { scroll } from './page-command/scroll'
import { uploadTarget, uploadUnmark } from './page-command/upload-target'

declare global {
  /** Gives the answer as JSON, with the name of the document's references. */
  var answerPageCommand: (command: string, passwordMemory: string) => string
}

/**
 * Handlers must return their result directly, not as a promise, which JSON would turn into {}. A
 * new action needs only an entry here, under the name that the command carries.
 */
const ACTIONS: Record<string, (command: PageCommand) => unknown> = {
  disarm,
  arm,
  settle,
  diff,
  'wait-condition': waitCondition,
  viewport: () => ({ width: innerWidth, height: innerHeight }),
  'frame-at': ({ x, y }) => elementAt(Number(x), Number(y))?.localName === 'iframe',
  'remove-marks': () => {
    // The empty object stands for success. JSON leaves out undefined, so without it the answer
    // would hold neither a value nor an error.
    removeOverlay()
    return {}
  },
  overview: tellOverview,
  inspect,
  collect,
  look,
  cover,
  'is-masked': isMasked,
  hover: pressTarget,
  click: pressTarget,
  point,
  fill,
  insert,
  paste,
  'type-target': typeTarget,
  'require-focus': ({ ref, meant }) => {
    // Passes only if the referenced element satisfies requireSame and, when "meant" is given, lies
    // within that element, also across shadow roots. A "meant" that is no longer connected fails
    // like a wrong one, while leaving it out skips the second test.
    const focused = resolve(ref)
    requireSame(focused)
    const around = connectedElement(meant)
    if (meant !== undefined && !(around && composedContains(around, focused))) throw new Error(OTHER_FOCUS)
    return {}
  },
  'check-state': checkState,
  'select-option': selectOption,
  scroll,
  'paint-cursor': paintCursor,
  'hide-cursor': hideCursor,
  'upload-target': uploadTarget,
  'upload-unmark': uploadUnmark,
  'review-view': reviewView,
  'move-view': moveView,
  'inspect-region': inspectRegion,
  'resolve-targets': resolveTargets,
}

// The document's state and the passwords are set up before any action runs. Both steps are outside
// guarded, as is the parsing, so an error there is thrown to the caller instead of becoming an
// answer.
globalThis.answerPageCommand = (text, passwordMemory) => {
  const command = JSON.parse(text) as PageCommand
  beginDocumentState(command.frame === true)
  learnPasswords(passwordMemory)
  // Added to failed answers as well as successful ones. If there is none, JSON leaves the key out.
  const generation = globalThis.quillfenBrowser?.generation
  return JSON.stringify({ ...guarded(command), generation })
}

/**
 * Turns a thrown error into an answer with its message, so a failing action still yields JSON.
 * What the action has found is forgotten either way, and the next command looks at the page
 * afresh.
 */
function guarded(command: PageCommand): PageAnswer {
  try {
    return { value: browserPageCommand(command) }
  } catch (error) {
    return { error: errorMessage(error) }
  } finally {
    forgetFindings()
  }
}

function browserPageCommand(command: PageCommand): unknown {
  // Only own keys count. Otherwise an action named "constructor" would find the function that
  // every object inherits, and run it.
  const act = Object.hasOwn(ACTIONS, command.action) ? ACTIONS[command.action] : undefined
  if (!act) throw new Error(`A page cannot do "${command.action}".`)
  return act(command)
}
